import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join, sep } from 'node:path';
import type { Settings } from '../src/start';

const types: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.map': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wav': 'audio/wav',
};

/** Gives out the packed app, with settings of our own and, when the address asks for one, a simulated phone. */
export class PackedApp {
  constructor(
    readonly folder: string,
    readonly settings: () => Partial<Settings>,
  ) {}

  async answer(url: URL): Promise<Response | undefined> {
    if (url.pathname === '/favicon.ico') return new Response(null, { status: 204 });
    const name = url.pathname === '/' ? 'index.html' : decodeURIComponent(url.pathname.slice(1));
    const file = join(this.folder, name);
    if (!file.startsWith(this.folder + sep) || !existsSync(file)) return undefined;
    const headers = {
      'Content-Type': `${types[extname(file)] ?? 'application/octet-stream'}; charset=utf-8`,
    };
    if (name === 'config.js') return new Response(this._config(), { statusText: 'OK', headers });
    const content = await readFile(file);
    if (name !== 'index.html' || !url.searchParams.has('phone')) {
      return new Response(new Uint8Array(content), { statusText: 'OK', headers });
    }
    const phone = '<script src="phone.js"></script>';
    const page = content.toString().replace('<script', `${phone}\n    <script`);
    return new Response(page, { statusText: 'OK', headers });
  }

  private _config(): string {
    return Object.entries(this.settings())
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => `var ${name} = ${JSON.stringify(value)};\n`)
      .join('');
  }
}
