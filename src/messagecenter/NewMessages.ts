import type { DAXELMobile } from '../app/DAXELMobile';
import { readFolder } from './readFolder';
import type { MessageCenterItem } from './records';

/**
 * Tells whether a message has been stored whose answer was lost. An earlier one may hold the same words, so that those
 * which are there before are read when the page opens. Nobody waits for that.
 */
export class NewMessages {
  private _before: ReadonlySet<string> | undefined;
  private _isSending = false;
  /** Resolves once they are known, or nobody can tell. */
  readonly whenRead: Promise<void> | undefined;

  /** `isFirstTry`: nothing that may be stored already has been sent from an earlier page. */
  constructor(
    private readonly _app: DAXELMobile,
    isFirstTry: boolean,
  ) {
    if (!isFirstTry) return;
    this.whenRead = this._read().then(
      items => {
        if (!this._isSending) this._before = new Set(items.map(({ notification_uid }) => notification_uid));
      },
      () => {}, // then a find proves nothing
    );
  }

  /** An answer that comes from now on may hold what is being stored. */
  startSending(): void {
    this._isSending = true;
  }

  /** It rejects when nobody can tell. */
  async hold(isMeant: (item: MessageCenterItem) => boolean): Promise<boolean> {
    const found = (await this._read()).filter(isMeant);
    if (found.length > 0 && !this._before) throw new Error('These may have been there before.');
    return found.some(({ notification_uid }) => !this._before?.has(notification_uid));
  }

  private _read(): Promise<MessageCenterItem[]> {
    return readFolder(this._app, 'MESSAGES', 1);
  }
}
