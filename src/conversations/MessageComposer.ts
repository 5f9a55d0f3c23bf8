import type { DAXELMobile } from '../app/DAXELMobile';
import { type MediaAttachment, readAttachment } from '../app/device/DeviceServices';
import { tellNoPicture } from '../app/device/tellNoPicture';
import { askServer } from '../app/requests/ask';
import { Entry } from '../app/requests/journal';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { camera, type PictureOptions } from '../phone';
import { closeToast, type MenuEntry, onActions, openMenu } from '../ui';
import { DMRecordVideoButton, type RecordedVideo, type RecordVideoData } from './DMRecordVideoButton';
import './MessageComposer.css';
import template from './MessageComposer.html?raw';
import { tellUnsent } from './unsent';

/** A message has one attachment at most: a photo or a video. */
export interface ComposerData extends RecordVideoData {
  /** JPEG in base64. */
  image_data: string | false;
  video_object: RecordedVideo | null;
  /** What has been uploaded of these: it is not sent twice, and by its id a message is found again. */
  uploaded: { medium: string | RecordedVideo; attachment: MediaAttachment } | null;
}

/** What a composer shows. */
interface View {
  text: string;
  /** "Send" would send. */
  isReady: boolean;
  /** The user is told that the text is missing. */
  legend: boolean;
}

export type Entered = Pick<View, 'text'> & Pick<ComposerData, 'image_data' | 'video_object'>;

export const composerTemplate = template;
export const composerDefaults = {
  image_data: false,
  video_object: null,
  uploaded: null,
  list_videos_recorded: [],
} satisfies Partial<ComposerData>;

/** Where a message is written: its text, a photo or a video, and "Send". What becomes of it is the derived class's. */
export abstract class MessageComposer<D extends ComposerData = ComposerData> extends ComponentBase<D> {
  readonly recordVideoButton: DMRecordVideoButton;
  /** What "Send" has taken, until the server has answered. It needs its page no more. */
  protected _onItsWay: Entered | undefined;
  /** The user has taken the attachment away while it was uploaded: the message did not go. */
  protected _isTakenBack = false;
  /** While it is uploaded. */
  private _takeBack: (() => void) | undefined;
  private _isTakingPhoto = false;
  protected draft = new Entry('Message');

  constructor(className: string, defaults: ComponentDefaults, parent: DAXELMobile, data: Partial<D>) {
    super(className, defaults, parent, data);
    this.recordVideoButton = new DMRecordVideoButton(parent, this.data);
    this.registerChild(this.recordVideoButton, 'record-video-button');
  }

  protected abstract _view(): View;
  protected abstract _takeText(area: HTMLTextAreaElement): void;
  protected abstract _menu(): MenuEntry[];
  protected abstract _send(): void;
  /** Where the message was left, it is told as a whole when it fails. */
  protected get _isLeft(): boolean {
    return this.signal.aborted;
  }
  /** Of the patient whom the message is about; 0 without one. */
  protected abstract get _encounter(): number;

  protected override _render(): HTMLElement {
    const { image_data, video_object } = this._data;
    const marks = this._menu().filter(({ isOn }) => isOn);
    const element = this.renderTemplate('k7r_tpl_dm_composer', {
      ...this._view(),
      photo: image_data,
      video: video_object,
      marks,
    });
    const area = element.querySelector('textarea');
    area?.addEventListener('input', () => this._takeText(area));
    onActions(element, {
      camera: () => void this._choosePhoto('camera'),
      gallery: () => void this._choosePhoto('library'),
      removePhoto: () => this._removeAttached(),
      removeVideo: () => this._removeAttached(),
      more: () => openMenu(this._menu(), { label: 'More' }),
      send: () => {
        area?.blur(); // closes the phone's keyboard
        // Who has not waited for the answer may have written the next one.
        if (this._onItsWay) this.parent.showNotification('The message before is still being sent.');
        // Without them the message would be another one.
        else if (this.recordVideoButton.isKeeping)
          this.parent.showNotification('The video is not ready yet.');
        else if (this._isTakingPhoto) this.parent.showNotification('The photo is not ready yet.');
        else this._send();
      },
    });
    this.parent._jqmEnhance(element);
    this._note();
    return element;
  }

  protected override _destroy(): void {
    const { video_object } = this._data;
    if (!this.parent.session.ended && !this._onItsWay) this.draft.strike();
    // What is being sent is needed until it is stored or given up.
    if (video_object !== this._onItsWay?.video_object) void video_object?.remove();
  }

  /** Goes back from the page around, once the user is sure about what has not been sent. */
  leave(): void {
    const { parent } = this;
    const { text, image_data, video_object } = this._entered;
    if (!(text || image_data || video_object) || this._isSame(this._onItsWay)) parent.goBack();
    else
      parent.showConfirm(
        'Would you like to discard this message?',
        true,
        isMeant => isMeant && parent.goBack(),
        false,
        'ui-erases',
      );
  }

  /** The first of the videos that have just been recorded. */
  _showPreviewVideoRecorded(resolve: Resolve): void {
    const [video] = this._data.list_videos_recorded;
    if (video) this._attach({ video_object: video });
    resolve();
  }

  /** Tells that what "Send" had taken was not sent, and why. `reopen` hands all of it to a new composer. */
  protected _tellUnsent(sent: Entered, whose: string, why: string | undefined, reopen: () => void): void {
    const { parent, draft } = this;
    this.draft = new Entry('Message'); // the next one may be sent from here meanwhile
    if (!this.signal.aborted) this._note();
    const discard = () => {
      draft.strike();
      void sent.video_object?.remove();
    };
    const open = () => {
      draft.strike();
      reopen();
    };
    tellUnsent(parent, whose, open, discard, why);
  }

  protected get _entered(): Entered {
    const { image_data, video_object } = this._data;
    return { text: this._view().text, image_data, video_object };
  }

  /** Whether nothing else has been entered since. */
  protected _isSame(before: Entered | undefined): boolean {
    const { text, image_data, video_object } = this._entered;
    return before?.text === text && before.image_data === image_data && before.video_object === video_object;
  }

  private _note(): void {
    if (this._onItsWay && this._isSame(this._onItsWay)) return;
    const { text, image_data, video_object } = this._entered;
    if (text || image_data || video_object) this.draft.begin(this._encounter);
    else if (!this._onItsWay) this.draft.strike();
  }

  /**
   * From "Send" to the answer: `send` gets what has been uploaded. Nothing when that was not possible, which has been
   * told, or when the user has taken the message back.
   */
  protected async _deliver<T>(send: (attachments: MediaAttachment[]) => Promise<T>): Promise<T | undefined> {
    closeToast(this); // it may tell of the try before
    this._onItsWay = this._entered;
    this._isTakenBack = false;
    try {
      const takenBack = new Promise<undefined>(resolve => {
        this._takeBack = () => {
          this._isTakenBack = true;
          resolve(undefined);
        };
      });
      const attachments = await Promise.race([this._upload().catch(() => undefined), takenBack]);
      this._takeBack = undefined;
      return attachments && (await send(attachments));
    } finally {
      this._onItsWay = undefined;
    }
  }

  /** The uploaded attachment, if there is one. Rejects when it can't be uploaded: that has been reported. */
  protected async _upload(): Promise<MediaAttachment[]> {
    const { image_data, video_object, uploaded } = this._data;
    const medium = image_data || video_object;
    const message = this._onItsWay;
    if (!medium) return [];
    if (uploaded?.medium === medium) return [uploaded.attachment];
    const attachment = await (typeof medium === 'string'
      ? this._uploadPhoto(medium)
      : this._uploadVideoAttached(medium));
    if (message === this._onItsWay) this._data.uploaded = { medium, attachment };
    return [attachment];
  }

  /** Takes the place of what was attached before. A video that nobody waits for leaves the phone. */
  protected _attach({ image_data = false, video_object = null }: Partial<ComposerData>): void {
    const { video_object: former } = this._data;
    this.data.image_data = image_data;
    this.data.video_object = video_object;
    if (former !== video_object && former !== this._onItsWay?.video_object) void former?.remove();
  }

  private async _choosePhoto(source: PictureOptions['source']): Promise<void> {
    this._isTakingPhoto = true;
    try {
      const picture = await camera().takePicture({ source, width: 1600, height: 1600 });
      if (!this.signal.aborted) this._attach({ image_data: picture });
    } catch (reason) {
      if (!this.signal.aborted) tellNoPicture(this.parent, reason);
    }
    this._isTakingPhoto = false;
  }

  /** Who sees that it goes to the wrong people gets it back, as long as it is still being uploaded. */
  private _removeAttached(): void {
    const { _onItsWay: sent, _takeBack: takeBack, parent } = this;
    if (!this._isSame(sent)) this._attachNothing();
    else if (takeBack) {
      takeBack();
      parent.showNotification('The message was not sent.');
      this._attachNothing();
    } else parent.showNotification('The message is already on its way.', { type: 'warn' });
  }

  private _attachNothing(): void {
    const { video_object } = this._data;
    // The message before may still need the file.
    if (video_object && (this._isTakenBack || video_object !== this._onItsWay?.video_object))
      void this._removeVideo();
    else this._attach({});
  }

  private async _removeVideo(): Promise<void> {
    const { video_object } = this._data;
    if (!video_object) return;
    if (!(await video_object.remove()))
      this.parent.showNotification('An error occurred while deleting the video file from the storage.', {
        type: 'error',
      });
    if (this._data.video_object === video_object) this.data.video_object = null;
  }

  private _uploadPhoto(image_data: string): Promise<MediaAttachment> {
    const context = { method: '_processAttachments', resource: '/photo', action: 'upload photo' };
    return this._orReport(context, askServer(this.parent, 'POST', '/photo', { image_data }));
  }

  private _uploadVideoAttached({ fullPath, name, type, duration }: RecordedVideo): Promise<MediaAttachment> {
    const file = { fileKey: 'video', fileName: name, mimeType: type, path: fullPath, length: duration };
    const context = { method: '_uploadVideoAttached', resource: '/video', action: 'upload video attached' };
    const upload = new Promise<MediaAttachment>((resolve, reject) =>
      this.parent.uploadVideoFileToServerAsBinary('/video', file, false, resolve, reject),
    );
    return this._orReport(context, upload);
  }

  private async _orReport(
    { action, ...context }: { method: string; resource: string; action: string },
    upload: Promise<MediaAttachment>,
  ): Promise<MediaAttachment> {
    const message = this._onItsWay;
    try {
      return readAttachment(await upload);
    } catch (failure) {
      // Who has left the page is told in another way, who has taken the message back not at all.
      const told = this._isLeft || message !== this._onItsWay ? {} : { action };
      this.parent.reportFailure(failure, { component: this.className, ...context, ...told });
      throw failure;
    }
  }
}
