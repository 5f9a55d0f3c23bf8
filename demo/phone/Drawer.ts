import type { PushNotification } from '../../src/phone';
import style from './Drawer.css?inline';
import template from './Drawer.html?raw';
import { Prompts } from './Prompts';
import { type PushPayload, pushPresets } from './pushPresets';
import type { SimulatedPhone } from './SimulatedPhone';

/** The phone's controls, at the edge of the screen. They stand outside the body, which the app replaces. */
export class Drawer {
  private readonly _phone: SimulatedPhone;
  private readonly _root: ShadowRoot;
  private _newsTimer = 0;

  constructor(phone: SimulatedPhone) {
    this._phone = phone;
    const host = document.createElement('simulated-phone');
    this._root = host.attachShadow({ mode: 'open' });
    this._root.innerHTML = `<style>${style}</style>${template}`;
    new Prompts(phone, this._root);

    this._fillPresets();
    this._root.addEventListener('click', event => this._onClick(event));
    this._root.addEventListener('change', event => this._onChange(event));
    phone.watch(news => {
      this._draw();
      if (news) this._tellNews(news);
    });
    document.documentElement.append(host);
  }

  private _find<E extends Element>(selector: string, type: new () => E): E {
    const found = this._root.querySelector(selector);
    if (!(found instanceof type)) throw new Error(`The drawer has no ${selector}`);
    return found;
  }

  private _draw(): void {
    const { kept, platform, isInBackground } = this._phone;
    if (!kept) return;
    const badge = this._find('.badge', HTMLElement);
    badge.hidden = kept.badge === 0;
    badge.textContent = String(kept.badge);

    this._find('[data-do=back]', HTMLButtonElement).disabled = platform !== 'Android';
    this._find('[data-do=background]', HTMLButtonElement).textContent = isInBackground ? 'Resume' : 'Pause';
    for (const name of ['hasScreenLock', 'hasBiometrics', 'isTablet'] as const) {
      this._find(`[name=${name}]`, HTMLInputElement).checked = kept[name];
    }
    for (const box of this._root.querySelectorAll<HTMLInputElement>('[name=permission]')) {
      box.checked = kept.permissions.some(permission => permission === box.value);
    }
    this._find('[name=platform]', HTMLSelectElement).value = platform.toLowerCase();
    this._find('[name=version]', HTMLInputElement).value = kept.version;
    this._drawTray(kept.tray);
  }

  private _drawTray(tray: readonly PushNotification[]): void {
    const entries = tray.map(notification => {
      const payload = notification.additionalData?.daxelPayload as PushPayload | undefined;
      const text = `Tap ${payload?.notification_type} ${payload?.notification_id}`;
      return listItem(text, () => this._phone.tapNotification(notification));
    });
    if (entries.length > 1) entries.push(listItem('Tap the summary', () => this._phone.tapSummary()));
    this._find('.tray', HTMLElement).replaceChildren(...entries);
  }

  private _fillPresets(): void {
    const select = this._find('[name=preset]', HTMLSelectElement);
    select.replaceChildren(...Object.keys(pushPresets).map(name => new Option(name)));
    this._writePayload();
  }

  /** A notification id of its own each time: the app ignores those it has seen. */
  private _writePayload(): void {
    const preset = pushPresets[this._find('[name=preset]', HTMLSelectElement).value];
    const id = Math.floor(Date.now() / 1000) % 10_000_000;
    this._find('[name=payload]', HTMLTextAreaElement).value = JSON.stringify(preset?.(id), null, 2);
  }

  private _withPayload(use: (payload: PushPayload) => void): void {
    const problem = this._find('.problem', HTMLElement);
    problem.textContent = '';
    try {
      use(JSON.parse(this._find('[name=payload]', HTMLTextAreaElement).value));
    } catch (error) {
      problem.textContent = `This is not JSON: ${error instanceof Error ? error.message : error}`;
    }
  }

  private _onClick(event: Event): void {
    const button = event.target instanceof Element && event.target.closest('button');
    if (!button) return;
    const phone = this._phone;
    const actions: Record<string, () => void> = {
      toggle: () => this._toggle(button),
      back: () => phone.pressBack(),
      background: () => (phone.isInBackground ? phone.resume() : phone.pause()),
      screenshot: () => phone.takeScreenshot(),
      push: () => this._withPayload(payload => phone.push(payload)),
      launch: () => this._withPayload(payload => phone.launchFromNotification(payload)),
      restart: () => location.reload(),
    };
    actions[button.dataset.do ?? '']?.();
  }

  private _toggle(handle: HTMLButtonElement): void {
    const drawer = this._find('.drawer', HTMLElement);
    drawer.hidden = !drawer.hidden;
    handle.setAttribute('aria-expanded', String(!drawer.hidden));
  }

  private _onChange({ target }: Event): void {
    if (target instanceof HTMLSelectElement) {
      if (target.name === 'preset') this._writePayload();
      if (target.name === 'platform') {
        const address = new URL(location.href);
        address.searchParams.set('phone', target.value);
        location.assign(address);
      }
    }
    if (!(target instanceof HTMLInputElement)) return;
    this._phone.keep(kept => {
      const { name, checked, value } = target;
      if (name === 'version') kept.version = value;
      if (name === 'hasScreenLock' || name === 'hasBiometrics' || name === 'isTablet') kept[name] = checked;
      if (name === 'permission') {
        const others = kept.permissions.filter(permission => permission !== value);
        kept.permissions = checked ? [...others, value as (typeof others)[number]] : others;
      }
    });
  }

  private _tellNews(news: string): void {
    const line = this._find('.news', HTMLElement);
    line.textContent = news;
    clearTimeout(this._newsTimer);
    this._newsTimer = window.setTimeout(() => line.replaceChildren(), 4000);
  }
}

function listItem(text: string, onClick: () => void): HTMLLIElement {
  const item = document.createElement('li');
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = text;
  button.addEventListener('click', onClick);
  item.append(button);
  return item;
}
