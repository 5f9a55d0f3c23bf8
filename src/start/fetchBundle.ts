import { phone } from '../phone';
import { loadMask } from '../ui';
import { openBundle } from './codeBundle';

/** What the user is told. */
export interface CodeBundleError {
  title: string;
  description: string;
}

const serviceUnavailable: CodeBundleError = {
  title: 'Service Unavailable',
  description: 'Please try again later. If this issue persists, please contact support.',
};
const networkUnavailable: CodeBundleError = {
  title: 'Network Unavailable',
  description:
    'Please verify your network connectivity and try again later. If this issue persists, please contact support.',
};
const invalidConfiguration: CodeBundleError = {
  title: 'Invalid Configuration',
  description: 'Please try again. If this issue persists, please contact support.',
};
const unknownError: CodeBundleError = {
  title: 'Unknown Network error',
  description: 'Please try again. If this issue persists, please contact support.',
};

/** A site's bundle, once its signature has been checked; or why there is none. */
export async function fetchBundle(url: string): Promise<string | CodeBundleError> {
  let status = 0;
  let text: string;
  try {
    const response = await fetch(url, {
      headers: { 'Content-Type': 'application/json' },
      cache: 'no-store',
      signal: AbortSignal.timeout(30_000),
    });
    if (!response.ok) {
      status = response.status;
      throw new Error(response.statusText);
    }
    text = await readWithProgress(response);
  } catch (error) {
    console.error(
      `An error occurred on download the remote code. Status code:${status}, errorThrown:${error}`,
    );
    if (status === 404 || status === 500) return serviceUnavailable;
    if (status) return unknownError;
    // An iPhone that is online has reached no server at that address.
    return phone()?.device.platform === 'iOS' && navigator.onLine ? serviceUnavailable : networkUnavailable;
  }
  try {
    await openBundle(text);
    return text;
  } catch (error) {
    console.error('The downloaded code bundle is refused:', error);
    return invalidConfiguration;
  }
}

/** The answer's length is that of its compressed form: the bar is full before the end. */
function readWithProgress(response: Response): Promise<string> {
  const length = Number(response.headers.get('Content-Length'));
  if (!length || !response.body) return response.text();
  let loaded = 0;
  const counter = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(chunk, controller) {
      loaded += chunk.length;
      loadMask.progress(Math.round((loaded / length) * 100));
      controller.enqueue(chunk);
    },
  });
  return new Response(response.body.pipeThrough(counter)).text();
}
