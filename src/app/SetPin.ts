import type { DAXELMobile } from './DAXELMobile';

/** The dialog that sets the unlock PIN. Until it is there, nobody gets one. */
export class SetPin {
  constructor(private readonly _app: DAXELMobile) {}

  openSetPin(fnPinSet?: (() => void) | null, _options: { show_clear_pin?: boolean } = {}): () => void {
    if (fnPinSet) fnPinSet();
    else this._app.showNotification('An unlock PIN can not be set yet.', { type: 'warn' });
    return () => {};
  }
}
