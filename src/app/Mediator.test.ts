import { expect, test, vi } from 'vitest';
import { Mediator } from './Mediator';
import { Session } from './session/Session';

declare module './MediatorEvents' {
  interface MediatorEvents {
    TestQuestion: { args: [calls: string[]]; answer: string | undefined };
  }
}

function answers(name: string, also?: () => void) {
  return {
    onTestQuestion: (calls: string[]) => {
      calls.push(name);
      also?.();
      return name;
    },
  };
}

function ask(mediator: Mediator) {
  const calls: string[] = [];
  return { answer: mediator.broadcast('TestQuestion', [calls]), calls };
}

test('who registers again is replaced and called last; the last answer counts, also an empty one', () => {
  const session = new Session();
  const mediator = new Mediator(() => session);
  expect(ask(mediator)).toEqual({ answer: undefined, calls: [] });

  mediator.add('A', answers('old A'));
  mediator.add('B', answers('B'));
  mediator.add('A', answers('A'));
  expect(ask(mediator)).toEqual({ answer: 'A', calls: ['B', 'A'] });

  mediator.add('C', { onTestQuestion: () => undefined });
  expect(ask(mediator)).toEqual({ answer: undefined, calls: ['B', 'A'] });
});

test('handlers that come and go during a broadcast', () => {
  const session = new Session();
  const mediator = new Mediator(() => session);
  mediator.add(
    'A',
    answers('A', () => {
      mediator.del('B');
      mediator.add('A', answers('new A'));
      mediator.add('D', answers('D'));
    }),
  );
  mediator.add('B', answers('B'));
  mediator.add('C', answers('C'));
  expect(ask(mediator).calls).toEqual(['A', 'C']);
  expect(ask(mediator).calls).toEqual(['C', 'new A', 'D']);
});

test('handlers of an ended session are not called, those from before it are', () => {
  let session = new Session();
  const mediator = new Mediator(() => session);
  mediator.add('app', answers('app'));
  session = new Session();
  mediator.add('list', answers('list'));
  expect(ask(mediator).calls).toEqual(['app', 'list']);
  session.end();
  expect(ask(mediator).calls).toEqual(['app']);
  expect(mediator.has('list')).toBe(false);
});

test('an error in one handler reaches neither the others nor who has told them', () => {
  const report = vi.spyOn(window, 'reportError').mockReturnValue();
  const session = new Session();
  const mediator = new Mediator(() => session);
  const fault = new Error('cannot draw');
  mediator.add(
    'A',
    answers('A', () => {
      throw fault;
    }),
  );
  mediator.add('B', answers('B'));
  expect(ask(mediator)).toEqual({ answer: 'B', calls: ['A', 'B'] });
  expect(report.mock.calls).toEqual([[fault]]);
});
