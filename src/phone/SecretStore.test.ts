import { afterEach, expect, test } from 'vitest';
import type { Phone, ProtectedStore } from './Phone';
import { SecretStore } from './SecretStore';

/** A protected store whose first write takes longest. */
class SlowStore implements ProtectedStore {
  readonly kept: Record<string, string>;
  failing = false;
  private _delay = 20;

  constructor(kept: Record<string, string> = {}) {
    this.kept = kept;
    window.DAXELShell = { secrets: this } as Partial<Phone> as Phone;
  }

  readAll = async () => ({ ...this.kept });
  set = (key: string, value: string) =>
    this._write(() => {
      this.kept[key] = value;
    });
  remove = (key: string) => this._write(() => delete this.kept[key]);
  clear = () =>
    this._write(() => {
      for (const key of Object.keys(this.kept)) delete this.kept[key];
    });

  private async _write(change: () => void): Promise<void> {
    await new Promise(done => setTimeout(done, this._delay));
    this._delay = 0;
    if (this.failing) throw { code: 7, message: 'Keystore locked' };
    change();
  }
}

afterEach(() => {
  delete window.DAXELShell;
});

test('reads at once what the phone kept, and writes in the order of the calls', async () => {
  const phone = new SlowStore({ k7r_dm_password: 'old' });
  const secrets = new SecretStore();
  await secrets.load();
  expect(secrets.get('k7r_dm_password')).toBe('old');

  secrets.clear();
  secrets.set('k7r_dm_password', 'first');
  const last = secrets.set('k7r_dm_password', 'second');
  expect(secrets.get('k7r_dm_password')).toBe('second');
  await last;
  expect(phone.kept).toEqual({ k7r_dm_password: 'second' });
});

test('a write that the phone refuses rejects, and later ones still go through', async () => {
  const phone = new SlowStore();
  const secrets = new SecretStore();
  phone.failing = true;
  await expect(secrets.set('k7r_dm_pin_demo', '1234')).rejects.toMatchObject({ code: 7 });
  phone.failing = false;
  await secrets.set('k7r_dm_pin_demo', '5678');
  expect(phone.kept).toEqual({ k7r_dm_pin_demo: '5678' });
});

test('without a shell secrets reach no storage of the browser', async () => {
  const secrets = new SecretStore();
  await secrets.load();
  await secrets.set('k7r_dm_password', 'open sesame');
  expect(secrets.get('k7r_dm_password')).toBe('open sesame');
  expect(JSON.stringify([{ ...localStorage }, { ...sessionStorage }, document.cookie])).not.toContain(
    'sesame',
  );
});
