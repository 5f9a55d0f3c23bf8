import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { Entry } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import { recordOf, textOf } from '../app/requests/reading';
import { isRefusal } from '../app/requests/ServerRefusal';
import { store } from '../app/requests/store';
import { carriersOf, isCarrier, readPageDetails } from './carriers';
import { type AddressedPage, isTigerText, postToRelay, relayFields } from './relay';
import type { TextPageMessage, TextPageProviderDetails } from './resources';

/**
 * Why a page was not sent: "1" sender or recipient unknown, "2" no carrier, "3" no text, "4" refused by the carrier's
 * relay or not possible with this carrier, "5" refused by the health record, "6" signs that e-mail would lose, "7" no
 * answer, so that it may have been sent.
 */
export type TextPageFailure = '1' | '2' | '3' | '4' | '5' | '6' | '7';

type Details = RequestOf<'/text_pages/provider/details/get'>;

/** The signs that are lost on the way to an e-mail carrier, each once: "120/80" would arrive as "12080". */
export function lostInMail(text: string): string[] {
  return [...new Set(text.match(/["^~`%/]/g))];
}

/** Sends one text page, to a provider or, without one, to a device of a team. */
export class DMTextPage {
  readonly className = 'DMTextPage';
  sender: TextPageProviderDetails | undefined;
  recipient: TextPageProviderDetails | undefined;
  readonly draft: Entry;
  private readonly _session;

  constructor(
    readonly parent: DAXELMobile,
    readonly senderId: number,
    readonly recipientId: number,
    readonly teamDeviceId: number,
    readonly message: TextPageMessage,
    /** Called once, unless the session has ended by then. */
    readonly returnCallback: (isSent: boolean, failure?: TextPageFailure) => void,
  ) {
    this._session = parent.session;
    this.draft = new Entry('Page', message.encntr_id, JSON.stringify(message));
  }

  send(): void {
    const tell = this._session.guard(this.returnCallback);
    this.draft.begin();
    this._send().then(
      failure => {
        const outcome = failure === '7' ? 'unknown' : failure ? 'refused' : 'done';
        this.draft.end(outcome, !this._session.ended);
        if (failure) tell(false, failure);
        else tell(true);
      },
      error => {
        reportError(error);
        tell(false, '4');
      },
    );
  }

  private async _send(): Promise<TextPageFailure | undefined> {
    const { message } = this;
    if (!(await this._getSenderRecipientData())) return this._fail('1', 'Missing data error 1');
    const { sender, recipient } = this;
    const carrier = carriersOf(this.parent).findLast(it => isCarrier(it, recipient?.carrier_address ?? ''));
    if (!sender || !recipient?.carrier_account || !carrier) return this._fail('2', 'Missing carrier data');
    if (!message.message) return this._fail('3', 'Message missing');

    const page = { carrier, message, recipient, sender };
    switch (carrier.send_type) {
      case 'WCTP':
        return this._sendToRelay(page);
      case 'API':
        return isTigerText(carrier) ? this._sendToRelay(page) : '4';
      case 'SNPP':
        return '4';
      default:
        return this._sendMail();
    }
  }

  /** Whether both are known now. */
  async _getSenderRecipientData(): Promise<boolean> {
    const { senderId, recipientId, teamDeviceId, message } = this;
    const recipient = recipientId
      ? { provider_id: recipientId }
      : teamDeviceId && { team_id: message.team_id ?? 0, team_r_device_flex_id: teamDeviceId };
    try {
      [this.sender, this.recipient] = await Promise.all([
        this._fetchDetails({ provider_id: senderId }),
        recipient ? this._fetchDetails(recipient) : Promise.reject(),
      ]);
      return true;
    } catch {
      return false; // it has been reported
    }
  }

  private async _fetchDetails(of: Details): Promise<TextPageProviderDetails> {
    const resource = '/text_pages/provider/details/get';
    const found = await tryAsk(this, '_getSenderRecipientData', resource, of);
    return found ? readPageDetails(found) : Promise.reject();
  }

  private async _sendToRelay(page: AddressedPage): Promise<TextPageFailure | undefined> {
    const { carrier } = page;
    const address =
      carrier.server_address ||
      (carrier.send_type === 'WCTP' && this.parent.config.const_text_page_server_proxy) ||
      '';
    this.draft.send();
    try {
      const { status, data } = await postToRelay(address, new URLSearchParams(relayFields(page)));
      if (isTigerText(carrier) && status !== 'OK') throw new Error('The relay refused the page');
      const trackingNumber = textOf(recordOf(data).trackingNumber);
      this._log(isTigerText(carrier) ? `TigerText:${trackingNumber}` : trackingNumber);
      return undefined;
    } catch (failure) {
      this.parent.reportFailure(failure, {
        component: this.className,
        method: '_sendToRelay',
        errorType: 'AJAX_FAILED',
      });
      return this._fail(isRefusal(failure) ? '4' : '7', 'Missing data error 4');
    }
  }

  private async _sendMail(): Promise<TextPageFailure | undefined> {
    const { message } = this;
    if (lostInMail(message.message).length > 0) return '6';
    const { isDone, items } = await store(this, '_sendMail', '/pt_list/text_page/send', message, {
      items: [{ id: this.recipientId, name: this.recipient?.full_name ?? '' }],
      needsStatus: true,
    });
    if (isDone) return undefined;
    return items[0]?.outcome === 'refused' ? '5' : '7';
  }

  private _fail(failure: TextPageFailure, status: string): TextPageFailure {
    this._log(status);
    return failure;
  }

  /** Under the sender's own name: not once somebody else may have signed in. */
  _log(status: string): void {
    if (this._session.ended) return;
    const { senderId, recipientId, recipient, message } = this;
    const entry = {
      sender_id: senderId,
      recipient_id: recipientId,
      patient_id: message.patient_id,
      delivery_address: recipient ? recipient.carrier_account + recipient.carrier_address : '',
      message: message.message,
      callback_num: message.callback_num,
      status,
      private_ind: message.private_ind,
    };
    void tryAsk(this, '_log', '/text_pages/log/add', entry, { isWrite: true, entry: new Entry('') });
  }
}
