/**
 * Every event of the mediator: its arguments and what its last handler answers. Each area adds its own
 * in a file `<area>/events.ts`, by declaration merging:
 *
 *   declare module '../app/MediatorEvents' {
 *     interface MediatorEvents { GetPatientList: { args: []; answer: PatientRowRecord[] } }
 *   }
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface MediatorEvents {}

/** An event that asks for no answer: `PatientAdded: Notice`, `NewPtListFilter: Notice<[text: string]>`. */
export type Notice<A extends unknown[] = []> = { args: A; answer: ReturnType<() => void> };

export type MediatorEvent = keyof MediatorEvents;
export type ArgsOf<E extends MediatorEvent> = MediatorEvents[E]['args'];
export type AnswerOf<E extends MediatorEvent> = MediatorEvents[E]['answer'];

/** `onUserPrefsUpdated` handles the event `UserPrefsUpdated`. */
export type MediatorHandlers = {
  [E in MediatorEvent as `on${E}`]?: (...args: ArgsOf<E>) => AnswerOf<E>;
};
