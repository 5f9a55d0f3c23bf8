import { phone } from './shell';

/**
 * Passwords, PINs and one-time-code secrets. The phone keeps them in its protected store, which is read once
 * at start, so that reads are immediate. In a desktop browser they live in memory only.
 *
 * A change holds at once; its promise tells whether the phone has stored it.
 */
export class SecretStore {
  private readonly _values = new Map<string, string>();
  private _lastWrite: Promise<void> = Promise.resolve();

  async load(): Promise<void> {
    const stored = await phone()?.secrets.readAll();
    for (const [key, value] of Object.entries(stored ?? {})) this._values.set(key, value);
  }

  get(key: string): string | undefined {
    return this._values.get(key);
  }

  has(key: string): boolean {
    return this._values.has(key);
  }

  set(key: string, value: string): Promise<void> {
    this._values.set(key, value);
    return this._write(() => phone()?.secrets.set(key, value));
  }

  remove(key: string): Promise<void> {
    this._values.delete(key);
    return this._write(() => phone()?.secrets.remove(key));
  }

  clear(): Promise<void> {
    this._values.clear();
    return this._write(() => phone()?.secrets.clear());
  }

  /** One after another, so that the phone ends up with the last value. */
  private _write(change: () => Promise<void> | undefined): Promise<void> {
    const write = this._lastWrite.then(change);
    this._lastWrite = write.catch(() => {});
    return write;
  }
}

export const secrets = new SecretStore();
