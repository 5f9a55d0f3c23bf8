/**
 * Every clinical resource, by name: what is asked and what is answered. Each area adds its own
 * in a file `<area>/resources.ts`:
 *
 *   declare module '../app/requests/Resources' {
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

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

type Segment<P extends string, R extends string> = P extends `:${string}` ? true : R extends P ? true : false;

/** Whether the path R fills in the pattern P, piece by piece. */
type Fits<P extends string, R extends string> = P extends `${infer PHead}/${infer PTail}`
  ? R extends `${infer RHead}/${infer RTail}`
    ? Segment<PHead, RHead> extends true
      ? Fits<PTail, RTail>
      : false
    : false
  : R extends `${string}/${string}`
    ? false
    : Segment<P, R>;

type ServerResourceOf<M extends HttpMethod, R extends string> = {
  [K in keyof ServerResources]: K extends `${M} ${infer P}` ? (Fits<P, R> extends true ? K : never) : never;
}[keyof ServerResources];

/** What a filled-in path takes, such as '/user/7/avatar': its request, or none. One that the server doesn't have takes neither. */
export type ServerBody<M extends HttpMethod, R extends string> = [ServerResourceOf<M, R>] extends [never]
  ? never
  : ServerResources[ServerResourceOf<M, R>]['request'] | null;
export type ServerReplyTo<M extends HttpMethod, R extends string> = ServerResources[ServerResourceOf<
  M,
  R
>]['reply'];
