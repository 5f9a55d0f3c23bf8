import type { DAXELMobile } from '../app/DAXELMobile';
import { noteWish } from '../app/pages/wishes';
import { isSecureAddress } from '../app/requests/secureAddress';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { phone } from '../phone';
import { pages, showToast } from '../ui';
import './DMVoiceButton.css';
import template from './DMVoiceButton.html?raw';
import { VoiceExchange } from './VoiceExchange';
import { _executeUserVoiceCommand, spokenPatients } from './voiceCommands';

interface VoiceButtonData {
  /** The page that the button stands on. */
  selected_page?: 'PT_LIST' | 'INBOX' | 'HANDOFF';
  active_recording: boolean;
  /** What was said is being understood. */
  is_waiting_response: boolean;
}

const defaults: ComponentDefaults<DMVoiceButton> = {
  templates: { k7r_tpl_dm_voice_button: template },
  uiBindings: { active_recording: true, is_waiting_response: true },
  data: { active_recording: false, is_waiting_response: false },
};

const failure = 'Sorry, something went wrong while processing your command.';

let isWarned = false;

/** Takes spoken commands: adds a task, or opens a patient's chart. */
export class DMVoiceButton extends ComponentBase<VoiceButtonData> {
  private _exchange: VoiceExchange | undefined;
  private _stopWaiting = () => {};
  private _untell = () => {};

  constructor(parent: DAXELMobile, data?: Pick<VoiceButtonData, 'selected_page'>) {
    super('DMVoiceButton', defaults, parent, data);
    if (!phone()?.microphone && !isWarned) {
      isWarned = true;
      console.warn(
        'DMVoiceButton::_init cannot proceed -- missing dependencies. Are you running this on a mobile device?',
      );
    }
    this._watchToDisable();
    this.init();
  }

  protected override _render(): HTMLElement {
    const { active_recording, is_waiting_response } = this._data;
    const state = active_recording ? 'Listening' : is_waiting_response ? 'Working on it' : '';
    const button = this.renderTemplate('k7r_tpl_dm_voice_button', { ...this._data, state });
    button.addEventListener('click', event => {
      event.preventDefault();
      event.stopPropagation();
      if (this._data.active_recording) this.stopCapture();
      else if (!this._data.is_waiting_response) this.startCapture();
    });
    return button;
  }

  protected override _destroy(): void {
    this.closeConnection();
  }

  startCapture(): void {
    const { voiceServerUrl = '' } = window;
    this.closeConnection();
    if (!isSecureAddress(voiceServerUrl.replace(/^ws/, 'http'))) {
      console.error('There is no voice server with a secure address');
      this._tell(failure);
      return;
    }
    if (!phone()?.microphone) {
      this._tell('Voice commands need a phone whose microphone the app can use.');
      return;
    }
    this.data.active_recording = true;
    const isWanted = noteWish();
    this._exchange = new VoiceExchange(voiceServerUrl, () => spokenPatients(this.parent), {
      heard: () => this._wait(),
      answered: reply => {
        this._end();
        this._untell(); // it comes late, and was told as failed
        _executeUserVoiceCommand(this.parent, reply, this._data.selected_page === 'HANDOFF', isWanted);
      },
      failed: () => {
        // Who has been told already is not told twice.
        const isExpected = this._data.active_recording || this._data.is_waiting_response;
        this._end();
        if (isExpected) this._tell(failure);
      },
    });
  }

  stopCapture(): void {
    if (!this._data.active_recording) return;
    this._wait();
    this._exchange?.stop();
  }

  closeConnection(): void {
    this._exchange?.end();
    this._exchange = undefined;
  }

  /** A touch elsewhere ends the recording, and does what it always does. So do another page and the phone's way into a pocket. */
  _watchToDisable(): void {
    const { signal } = this;
    const touched = ({ target }: Event) => {
      if (!(target instanceof Node) || !this.jqDom.contains(target)) this.stopCapture();
    };
    document.body.addEventListener('pointerdown', touched, { capture: true, signal });
    const stops = [
      phone()?.on('pause', () => {
        if (!this._exchange?.isAsking) this.stopCapture();
      }),
      pages.onChange((_page, transition) => transition !== 'none' && this.stopCapture()),
    ];
    for (const stop of stops) if (stop) this.own(stop);
  }

  /** An answer that comes after the time is still carried out, unless something new has been said. */
  private _wait(): void {
    this.data.active_recording = false;
    this.data.is_waiting_response = true;
    this._stopWaiting();
    this._stopWaiting = this.timeout(() => {
      this.data.is_waiting_response = false;
      this._tell(failure);
    }, 5000);
  }

  private _end(): void {
    this._stopWaiting();
    this._exchange = undefined;
    this.data.active_recording = false;
    this.data.is_waiting_response = false;
  }

  private _tell(message: string): void {
    this._untell = showToast(message, { kind: 'error' });
  }
}
