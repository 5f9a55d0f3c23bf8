import type { Upload, UploadError, UploadReply } from './Phone';

/** The file's path is an address that the browser can read, such as "blob:" or "data:". */
export async function uploadFromBrowser(upload: Upload, signal?: AbortSignal): Promise<UploadReply> {
  const fail = (code: UploadError['code'], message: string, reply?: UploadReply): UploadError => ({
    code,
    message,
    reply,
  });
  if (!/^https?:\/\/\w/.test(upload.url)) throw fail(2, 'Invalid address');
  const file = await fetch(upload.path).catch(() => undefined);
  if (!file?.ok) throw fail(1, 'File not found');

  const form = new FormData();
  for (const [name, value] of Object.entries(upload.fields)) form.append(name, value);
  form.append(upload.fileKey, new File([await file.blob()], upload.fileName, { type: upload.mimeType }));

  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', upload.url);
    for (const [name, value] of Object.entries(upload.headers ?? {})) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ loaded, total }) =>
      upload.onProgress?.(Math.round((loaded / total) * 100));
    request.onload = () => {
      const reply = { status: request.status, body: request.responseText };
      if (request.status < 400) resolve(reply);
      else reject(fail(3, `HTTP status ${request.status}`, reply));
    };
    request.onerror = () => reject(fail(3, 'No connection'));
    request.onabort = () => reject(fail(4, 'Aborted'));
    signal?.addEventListener('abort', () => request.abort());
    if (signal?.aborted) reject(fail(4, 'Aborted'));
    else request.send(form);
  });
}
