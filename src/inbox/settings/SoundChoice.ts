import { part } from '../../app/pages/part';
import { isOn } from '../../app/requests/reading';
import { markup, onTap, SelectList } from '../../ui';
import { availableSoundFiles, defaultSound } from './notificationSounds';
import type { SoundFlag } from './resources';

interface Settings {
  question: string;
  label: string;
  playLabel: string;
  /** As the hospital has them. */
  isOn: SoundFlag | undefined;
  file: string | undefined;
  /** Otherwise the site decides for all its users. */
  canChange: boolean;
  onChange(): void;
}

/** Whether notifications of one kind are heard, and by which sound. */
export class SoundChoice {
  readonly element: HTMLElement;
  private readonly _box: HTMLInputElement;
  private readonly _play: HTMLButtonElement;
  private readonly _list: SelectList;

  constructor(private readonly _settings: Settings) {
    const { question, label, playLabel, file, canChange } = _settings;
    const isOffered = availableSoundFiles.some(({ value }) => value === file);
    const changed = () => {
      this._show();
      _settings.onChange();
    };
    this._list = new SelectList({
      label,
      options: availableSoundFiles,
      value: isOffered ? file : defaultSound,
      onChange: changed,
    });
    this.element = markup`
      <div class="k7r-dm-sound-choice">
        <label class="ui-check"><input type="checkbox"><span>${question}</span></label>
        <div><button type="button" class="ui-icon-button" aria-label="${playLabel}"><ui-icon name="play"></ui-icon></button></div>
      </div>`.toElement();
    this._play = part(this.element, 'button', HTMLButtonElement);
    this._play.before(this._list.element);
    onTap(this._play, () => void new Audio(`./sounds/${this.file}`).play().catch(() => {}));
    this._box = part(this.element, 'input', HTMLInputElement);
    this._box.checked = isOn(_settings.isOn);
    this._box.disabled = !canChange;
    this._box.addEventListener('change', changed);
    this._show();
  }

  get isOn(): SoundFlag | undefined {
    const { isOn: received } = this._settings;
    const { checked } = this._box;
    return checked === isOn(received) ? received : checked;
  }

  get file(): string {
    return this._list.values[0] ?? defaultSound;
  }

  /** A sound that is off stays chosen. */
  private _show(): void {
    const isHeard = this._box.checked && this._settings.canChange;
    this._list.disabled = !isHeard;
    this._play.disabled = !isHeard;
    this._play.hidden = this.file === defaultSound;
  }
}
