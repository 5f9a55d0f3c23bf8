/*
 * Translates between Node's HTTP objects and the web's Request-style ones. Incoming.from reads a
 * message to its end before anything looks at it, so its body can be read repeatedly and
 * synchronously as bytes or text. reply builds a web Response, and send writes such a Response to
 * Node's side with the cross-origin headers added.
 */
import { type IncomingMessage, type ServerResponse, STATUS_CODES } from 'node:http';
import { HttpError } from './refusals';

/** A request that has come in whole. */
export class Incoming {
  readonly method: string;
  readonly headers: Headers;

  /**
   * Private because the bytes must be complete first; from() awaits them and then constructs.
   */
  private constructor(
    readonly url: URL,
    message: IncomingMessage,
    readonly bytes: Buffer,
  ) {
    this.method = message.method ?? 'GET';
    // Node gives a repeated header such as set-cookie as an array, which String joins with commas;
    // Headers takes text values.
    this.headers = new Headers(
      Object.entries(message.headers).map(([name, value]): [string, string] => [name, String(value)]),
    );
  }

  static async from(message: IncomingMessage, origin: string): Promise<Incoming> {
    const url = new URL(message.url ?? '/', origin);
    return new Incoming(url, message, Buffer.concat(await message.toArray()));
  }

  get text(): string {
    return this.bytes.toString('utf8');
  }

  /** The members of a JSON body or of a form. */
  async read(): Promise<unknown> {
    try {
      const type = this.headers.get('content-type') ?? '';
      if (type.startsWith('application/x-www-form-urlencoded'))
        return Object.fromEntries(new URLSearchParams(this.text));
      if (!type.startsWith('multipart/')) return JSON.parse(this.text);
      // Response does the multipart parsing. It needs the original headers because the content
      // type carries the boundary between the parts.
      const form = await new Response(new Uint8Array(this.bytes), { headers: this.headers }).formData();
      // When a form repeats a field name, the last value wins.
      return Object.fromEntries(form);
    } catch {
      // Malformed JSON, an empty JSON body and a broken form all end here as status 400.
      throw new HttpError(400, 'The body can not be read');
    }
  }

  get record() {
    return {
      address: this.url.pathname + this.url.search,
      headers: Object.fromEntries(this.headers),
      body: this.text,
    };
  }
}

/** Records and lists go as JSON. */
export function reply(status: number, body: unknown, reason = STATUS_CODES[status]): Response {
  const init = { status, statusText: reason };
  // Text and blobs go out unchanged; anything else is serialised, null included.
  if (typeof body === 'string') return new Response(body, init);
  if (body instanceof Blob) return new Response(body, init);
  return Response.json(body, init);
}

/** The app may run on another origin. */
const crossOrigin = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE',
  'Access-Control-Allow-Headers':
    'Authorization, Content-Type, Cache-Control, Pragma, Access-Control-Allow-Origin',
  'Access-Control-Max-Age': '600',
  'Cache-Control': 'no-store',
};

export async function send(response: Response, to: ServerResponse): Promise<void> {
  // The body is collected before the head is written, so a failure while reading it leaves the
  // answer unstarted.
  const body = Buffer.from(await response.arrayBuffer());
  to.writeHead(response.status, response.statusText, {
    ...Object.fromEntries(response.headers),
    ...crossOrigin,
  });
  to.end(body);
}
