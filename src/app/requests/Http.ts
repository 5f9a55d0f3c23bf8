export interface HttpRequest {
  method: string;
  url: string;
  /** Sent as JSON. */
  body?: string;
  headers?: Record<string, string>;
  /** In milliseconds. */
  timeout: number;
  /** Whether the web view may answer a GET from its own cache. */
  cache?: boolean;
  onUploadProgress?: (percent: number) => void;
}

export interface HttpReply {
  status: number;
  /** The parsed body where the server declares JSON, else its text; nothing when there is none. */
  body: unknown;
}

export interface HttpFailure {
  kind: 'timeout' | 'unreachable' | 'aborted' | 'status' | 'unreadable';
  /** 0 without an answer. */
  status: number;
  /** The reason phrase of an error status; newer protocols have none. */
  reason: string;
  /** The answer's text. */
  body: string;
  error?: Error;
}

export interface RequestHandle {
  abort(): void;
}

/**
 * One exchange over HTTP; exactly one of the two callbacks runs. XMLHttpRequest, because it alone
 * tells how far an upload has come.
 */
export function send(
  request: HttpRequest,
  onReply: (reply: HttpReply) => void,
  onFailure: (failure: HttpFailure) => void,
): RequestHandle {
  const xhr = new XMLHttpRequest();
  const fail = (kind: HttpFailure['kind'], error?: Error) =>
    onFailure({ kind, status: xhr.status, reason: xhr.statusText, body: xhr.responseText, error });

  const fresh = request.method === 'GET' && !request.cache;
  xhr.open(request.method, fresh ? neverCached(request.url) : request.url);
  xhr.timeout = request.timeout;
  if (request.body !== undefined) xhr.setRequestHeader('Content-Type', 'application/json');
  for (const [name, value] of Object.entries(request.headers ?? {})) xhr.setRequestHeader(name, value);

  const { body: upload, onUploadProgress } = request;
  if (upload !== undefined && onUploadProgress) {
    xhr.upload.addEventListener('progress', ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) onUploadProgress(Math.round((loaded * 100) / total));
    });
  }
  xhr.addEventListener('load', () => {
    if (xhr.status < 200 || xhr.status > 299) {
      fail('status');
      return;
    }
    let body: unknown;
    try {
      body = readBody(xhr);
    } catch (error) {
      fail('unreadable', error instanceof Error ? error : undefined);
      return;
    }
    onReply({ status: xhr.status, body });
  });
  xhr.addEventListener('timeout', () => fail('timeout'));
  xhr.addEventListener('error', () => fail('unreachable'));
  xhr.addEventListener('abort', () => fail('aborted'));
  xhr.send(request.body);
  return xhr;
}

function neverCached(url: string): string {
  return `${url}${url.includes('?') ? '&' : '?'}_=${Date.now()}`;
}

function readBody(xhr: XMLHttpRequest): unknown {
  if (!xhr.responseText) return undefined;
  const isJson = /\bjson\b/i.test(xhr.getResponseHeader('Content-Type') ?? '');
  return isJson ? JSON.parse(xhr.responseText) : xhr.responseText;
}
