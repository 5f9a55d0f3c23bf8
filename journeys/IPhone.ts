import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, onTestFinished } from 'vitest';

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  server.close();
  return typeof address === 'object' && address ? address.port : 0;
}

/** Ends with the test. */
function start(program: string, args: string[], env: NodeJS.ProcessEnv = {}) {
  const child = spawn(program, args, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    env: { ...process.env, ...env },
  });
  onTestFinished(() => void child.kill());
  return child;
}

const control = (name: string) =>
  `//*[self::button or self::a or self::input or self::textarea][normalize-space()="${name}" or @aria-label="${name}" or @id=//label[normalize-space()="${name}"]/@for]`;

/** The engine of iPhones, in the size of one. Speaks W3C's WebDriver. */
export class IPhone {
  private constructor(private readonly _session: string) {}

  static async open(url: string): Promise<IPhone> {
    const screen = start('Xvfb', ['-displayfd', '3', '-screen', '0', '390x844x24']);
    const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, 'data');
    const port = await freePort();
    start('WebKitWebDriver', [`--port=${port}`], {
      DISPLAY: `:${String(display).trim()}`,
      WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1', // there is no graphics card
    });
    const driver = `http://127.0.0.1:${port}`;
    const browser = { args: ['--automation', '--full-screen'] };
    const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': browser } };
    const isReady = () =>
      fetch(`${driver}/status`)
        .then(({ ok }) => ok)
        .catch(() => false);
    await expect.poll(isReady, { message: 'WebKitWebDriver', timeout: 10_000 }).toBe(true);
    const { sessionId } = await send<{ sessionId: string }>('POST', `${driver}/session`, { capabilities });
    const phone = new IPhone(`${driver}/session/${sessionId}`);
    onTestFinished(() => send('DELETE', phone._session));
    await phone._ask('window/rect', { width: 390, height: 844 });
    await phone._ask('url', { url });
    return phone;
  }

  /** Runs the body of a function in the page. */
  evaluate<T>(script: string): Promise<T> {
    return this._ask('execute/sync', { script, args: [] });
  }

  /** Taps the control of this name, once it can be reached. */
  async tap(name: string): Promise<void> {
    await expect.poll(() => this._tapOne(name), { message: name, timeout: 15_000 }).toBe(true);
  }

  async write(name: string, text: string): Promise<void> {
    await this.tap(name);
    const field = await send<object>('GET', `${this._session}/element/active`);
    await this._ask(`element/${Object.values(field)[0]}/value`, { text });
  }

  private async _tapOne(name: string): Promise<boolean> {
    const found = await this._ask<object[]>('elements', { using: 'xpath', value: control(name) });
    for (const element of found) {
      try {
        await this._ask(`element/${Object.values(element)[0]}/click`, {});
        return true;
      } catch {
        // On a page that waits, or beneath a bar.
        const script = "arguments[0].scrollIntoView({ block: 'center' })";
        await this._ask('execute/sync', { script, args: [element] }).catch(() => {});
      }
    }
    return false;
  }

  private _ask<T>(command: string, body: object): Promise<T> {
    return send('POST', `${this._session}/${command}`, body);
  }
}

async function send<T>(method: string, url: string, body?: object): Promise<T> {
  const reply = await fetch(url, { method, body: body && JSON.stringify(body) });
  const { value } = await reply.json();
  if (!reply.ok) throw new Error(`${value.error}: ${value.message}`);
  return value;
}
