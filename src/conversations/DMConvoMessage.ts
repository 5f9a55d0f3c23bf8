import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { markup } from '../ui';
import './DMConvoMessage.css';
import template from './DMConvoMessage.html?raw';
import { messageNodes } from './messageNodes';
import { openPhoto } from './openPhoto';
import { type Presence, statusIcon } from './presence';
import type { ConversationMessage } from './records';
import { seenActions } from './seenBy';
import { sentTime } from './sentTime';

interface BubbleData {
  message: ConversationMessage;
  /** "Seen by …" */
  seen_by: string;
  /** Null: the sender takes part no longer. */
  presence: Presence | null;
}

const defaults: ComponentDefaults<DMConvoMessage> = {
  templates: { k7r_tpl_dm_convo_message: template },
  // A video that plays is no part of these.
  uiBindings: {
    seen_by: ['.k7r-dm-convo-message-seen-by'],
    presence: ['.k7r-dm-convo-message-sender'],
  },
};

/** A message of a conversation. */
export class DMConvoMessage extends ComponentBase<BubbleData> {
  constructor(parent: DAXELMobile, data: BubbleData) {
    super('DMConvoMessage', defaults, parent, data);
    this.init();
  }

  /** Takes over the same message as it was read later, unless it looks different. */
  takes(message: ConversationMessage): boolean {
    const { message: own } = this._data;
    const { attachments, priority_ind } = message;
    const isSame =
      own.message === message.message &&
      own.priority_ind === priority_ind &&
      own.attachments[0]?.media_uuid === attachments[0]?.media_uuid;
    if (isSame) this._data.message = message;
    return isSame;
  }

  protected override _render(parts?: readonly string[]): HTMLElement {
    const { message, seen_by, presence } = this._data;
    const { sender_prsnl_id, message_type, attachments } = message;
    const isOwn = sender_prsnl_id === this.parent.userId;
    const medium = attachments[0]?.media_uuid;
    const element = this.renderTemplate('k7r_tpl_dm_convo_message', {
      side: `k7r-dm-convo-message-${isOwn ? 'self' : 'other'}`,
      from_other: !isOwn,
      avatar: presence?.hasAvatar && `/user/${sender_prsnl_id}/avatar`,
      status: presence && statusIcon(presence.status),
      sender: message.sender_full_name,
      time: sentTime(message.sent_dt_tm),
      high_priority: message.priority_ind === 2,
      photo: message_type === 'PHOTO' && medium,
      video: message_type === 'VIDEO' && medium,
      seen_by,
    });
    element.querySelector('.k7r-dm-convo-message-content')?.append(...messageNodes(message.message));
    element
      .querySelector<HTMLElement>('.k7r-dm-convo-message-seen-by')
      ?.addEventListener('click', event => this._openSeenBy(event));
    if (!parts) this._wireMedia(element);
    const drawn = parts ? element.querySelector<HTMLElement>(parts.join()) : element;
    if (drawn) this.parent._jqmEnhance(drawn);
    return element;
  }

  private _wireMedia(element: HTMLElement): void {
    const photo = element.querySelector<HTMLElement>('.k7r-dm-convo-message-photo-box');
    const picture = photo?.querySelector('img');
    picture?.addEventListener('error', () => photo?.classList.add('k7r-dm-failed'));
    photo?.addEventListener('click', () => {
      if (picture?.naturalWidth) openPhoto(picture);
      else if (picture && photo.classList.contains('k7r-dm-failed')) this._load(photo, picture);
    });
    if (photo && picture) {
      this._whenNear(photo, () => this._load(photo, picture));
      this.own(() => picture.dispatchEvent(new Event('left')));
    }

    const box = element.querySelector<HTMLElement>('.k7r-dm-convo-message-video-box');
    const video = box?.querySelector('video');
    if (!box || !video) return;
    video.addEventListener('error', () => {
      box.classList.add('k7r-dm-failed');
      box.classList.remove('k7r-dm-loading-medium');
    });
    // An iPhone reads nothing of a video before it is to play: its "loadeddata" would never come.
    video.addEventListener('loadstart', () => {
      video.hidden = false;
      const isInSight = video.clientWidth > 0; // its user may have opened another page meanwhile
      if (isInSight) void video.play().catch(() => {}); // the phone may want another tap
    });
    box.querySelector('button')?.addEventListener('click', () => this._load(box, video));
    this.own(() => video.dispatchEvent(new Event('left')));
  }

  /** A video may be large: it is fetched when somebody wants to see it. */
  private _load(box: HTMLElement, medium: HTMLImageElement | HTMLVideoElement): void {
    box.classList.remove('k7r-dm-failed');
    box.classList.add('k7r-dm-loading-medium');
    medium.removeAttribute('src');
    medium.dataset.media = medium.dataset.later;
    this.parent._jqmEnhance(box);
  }

  /** On a slow line the photos further up would hold back the one that is looked for, and the answer to it. */
  private _whenNear(box: HTMLElement, load: () => void): void {
    const watcher = new IntersectionObserver(
      entries => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        watcher.disconnect();
        load();
      },
      { rootMargin: '50% 0px' },
    );
    watcher.observe(box);
    this.own(() => watcher.disconnect());
  }

  private _openSeenBy(event: MouseEvent): void {
    event.stopPropagation();
    const { message } = this._data;
    const name = message.sender_first_name.trim() || message.sender_full_name;
    const actions = seenActions(message, this.parent.userId);
    const people = actions.filter(
      ({ prsnl_id }, index) => actions.findIndex(other => other.prsnl_id === prsnl_id) === index,
    );
    this.parent.showPopup(
      markup`
        <h3>${name}’${!name.endsWith('s') && 's'} message has been seen by:</h3>
        <ul class="k7r-dm-convo-seen">${people.map(
          ({ prsnl_full_name, timestamp }) =>
            markup`<li>${prsnl_full_name} <small>- ${sentTime(timestamp)}</small></li>`,
        )}</ul>`,
      true,
      '',
      event,
    );
  }
}
