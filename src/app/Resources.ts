/**
 * Every clinical resource, by name: what is asked and what is answered. Each area adds its own
 * in a file `<area>/resources.ts`:
 *
 *   declare module '../app/Resources' {
 *     interface Resources { '/pt_list/get': { request: PtListRequest; reply: PtListReply } }
 *   }
 *
 * `apiCall` and the handlers of the simulated hospital are typed by this map.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface Resources {}

export type Resource = keyof Resources;
export type RequestOf<R extends Resource> = Resources[R]['request'];
export type ReplyOf<R extends Resource> = Resources[R]['reply'];

/** Resources of the application server, by method and path ("GET /user/:id/avatar"). */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface ServerResources {}

/** A path with its ":name" pieces filled in. */
export type FilledPath<P extends string> = P extends `${infer Head}/:${string}/${infer Tail}`
  ? `${Head}/${string | number}/${FilledPath<Tail>}`
  : P extends `${infer Head}/:${string}`
    ? `${Head}/${string | number}`
    : P;
