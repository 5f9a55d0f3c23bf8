// For tests: answers that no simulated hospital gives, such as ones that come late or lack something.
import type { DAXELMobile } from '../app/DAXELMobile';

type Request = Record<string, unknown>;
/** May answer later; what it throws is the failure. */
type Answer = (request: Request) => unknown;

/** From now on these resources are answered in this way, and the others by the hospital. What was asked is in the list returned. */
export function answerBy(
  app: DAXELMobile,
  answers: Record<string, Answer>,
): [resource: string, request: Request][] {
  const asked: [string, Request][] = [];
  const askHospital = app.apiCall.bind(app) as (...args: unknown[]) => void;
  const apiCall = async (
    ...args: [boolean, string, Request, (reply: unknown) => void, (why: string) => void]
  ) => {
    const [, resource, request, succeed, fail] = args;
    asked.push([resource, request]);
    const answer = answers[resource];
    if (!answer) {
      askHospital(...args);
      return;
    }
    try {
      succeed(await answer(request));
    } catch (failure) {
      fail(failure instanceof Error ? failure.message : String(failure));
    }
  };
  Object.assign(app, { apiCall });
  return asked;
}
