import { expect, test, vi } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import { samplePatient } from '../testing/samples';
import { removePatients } from './changePatients';

test('of many changes only a few are under way, so that none runs out of time while it waits', async () => {
  const app = new DAXELMobile('', '4.10.0', '', '');
  const answers: (() => void)[] = [];
  vi.spyOn(app, 'apiCall').mockImplementation((_async, _resource, _request, succeed) => {
    answers.push(() => Reflect.apply(succeed ?? vi.fn(), undefined, [{}]));
    return undefined;
  });
  const rows = Array.from({ length: 12 }, (_, index) => samplePatient({ person_id: index }));
  const removal = removePatients(app, rows);
  expect(answers).toHaveLength(5);
  answers[0]?.();
  await expect.poll(() => answers.length).toBe(6);
  for (let next = 1; next < rows.length; next++) {
    await expect.poll(() => answers.length).toBeGreaterThan(next);
    answers[next]?.();
  }
  expect(await removal).toEqual([]);
});
