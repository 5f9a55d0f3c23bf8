import type { DAXELMobile } from '../app/DAXELMobile';
import { ask, tryAsk } from '../app/requests/ask';
import { wordsOf } from '../app/requests/ServerRefusal';
import { carriersOf, isCarrier, readPageDetails } from './carriers';
import { isTigerText, postToRelay, relayFields } from './relay';
import type { TextPageMessage } from './resources';

/** What the user reads of a step, and whether it failed. */
export interface Outcome {
  processFailed: boolean;
  messageToDisplay: string;
}

export const done = (messageToDisplay: string): Outcome => ({ processFailed: false, messageToDisplay });
export const failed = (messageToDisplay: string): Outcome => ({ processFailed: true, messageToDisplay });

/** Pages a user's own device. Unlike the pages that users write, it is not logged, and goes in the older form. */
export async function sendTextMessage(app: DAXELMobile, message: TextPageMessage): Promise<Outcome> {
  const asker = { parent: app, className: 'DMPersonalContactInformationSection' };
  const detailsOf = (provider_id: number) =>
    tryAsk(asker, 'sendTextMessage', '/text_pages/provider/details/get', { provider_id });
  const answers = await Promise.all([detailsOf(message.recipient_id), detailsOf(message.sender_id)]);
  const [recipient, sender] = answers.map(readPageDetails);
  if (answers.includes(undefined) || !recipient?.carrier_address || !sender)
    return failed('Error: Recipient and Sender details cannot be obtained.');

  const carrier = carriersOf(app).find(it => isCarrier(it, recipient.carrier_address));
  if (!carrier || !recipient.carrier_account || !message.message)
    return failed('Error: Pager number, carrier or message missing.');

  const post = async (address: string, headers?: Record<string, string>) => {
    const form = new FormData();
    for (const [name, value] of relayFields({ carrier, message, recipient, sender }))
      form.append(name, value);
    return postToRelay(address, form, headers).catch(failure => {
      app.reportFailure(failure, {
        component: asker.className,
        method: 'sendTextMessage',
        errorType: 'AJAX_FAILED',
      });
      return undefined;
    });
  };
  const { server_address, address } = carrier;
  const sendType = carrier.send_type.toUpperCase();
  switch (sendType) {
    case 'WCTP': {
      const relay = server_address || (app.config.const_text_page_server_proxy ?? '');
      return (await post(relay, { 'Access-Control-Allow-Origin': '*' })) // as these relays know it
        ? done('Message sent successfully')
        : failed('Error: Failed to send message. An error occurred on the server using the WCTP protocol.');
    }
    case 'EMAIL':
    case '':
      if (!server_address) return sendMail(app, message);
      return (await post(server_address))
        ? done('Message sent successfully as an EMAIL.')
        : failed(
            'Error: Failed to send message as an EMAIL. An error occurred on the server using the MAIL service.',
          );
    case 'API':
      if (!isTigerText(carrier))
        return failed(`Error: Failed to send message. Unknown API Paging Protocol: ${address}`);
      return (await post(server_address))?.status === 'OK'
        ? done('Message sent successfully using the TigerText service.')
        : failed(
            'Error: Failed to send message. An error occurred on the server using the TigerText service.',
          );
    case 'SNPP':
      return failed('Error: Failed to send message. SNPP Paging Not Configured.');
    default:
      return failed(`Paging Type Not Defined: ${sendType}`);
  }
}

async function sendMail(app: DAXELMobile, message: TextPageMessage): Promise<Outcome> {
  try {
    const { status } = await ask(app, '/pt_list/text_page/send', message, { isWrite: true });
    return status === 'OK'
      ? done('Message sent successfully')
      : failed(`CCL-based email failed to send, reason unknown: ${status}`);
  } catch (failure) {
    return failed(`CCL-based email failed to send: ${wordsOf(failure)}`);
  }
}
