import { type PictureOptions, phone } from '../../phone';
import { monitoring } from '../../start';
import { dialogPage, markup, onActions } from '../../ui';
import { tellNoPicture } from '../device/tellNoPicture';
import './DMAvatar.css';
import type { DAXELMobile } from '../DAXELMobile';
import { part } from '../pages/part';
import { askServer, attempt } from '../requests/ask';

/** The dialog in which users set the photo that stands beside their name. */
export class DMAvatar {
  jqDialog: HTMLElement | null = null;
  /** The picture that waits to be saved, as JPEG in base64. */
  imageData: string | false = false;

  constructor(readonly parent: DAXELMobile) {
    monitoring.setCustomAttribute('dm_component', 'DMAvatar');
  }

  open(): void {
    const dialog = dialogPage(
      { title: 'User Avatar' },
      markup`
        <h2>Set your avatar photo.</h2>
        <p>This image will appear alongside your name throughout DAXEL Mobile.</p>
        <p>Your image:</p>
        <div class="k7r-dm-avatar-picture">
          <ui-icon name="user"></ui-icon>
          <img alt="" data-media="${this._resource}">
        </div>
        <div class="ui-buttons">
          <button type="button" class="ui-button" data-action="camera"><ui-icon name="camera"></ui-icon>Camera</button>
          <button type="button" class="ui-button" data-action="gallery"><ui-icon name="images"></ui-icon>Gallery</button>
        </div>
        <div class="ui-buttons">
          <button type="button" class="ui-button ui-primary" data-action="save" disabled><ui-icon name="save"></ui-icon>Save</button>
          <button type="button" class="ui-button" data-action="back">Go Back</button>
        </div>`,
    );
    onActions(dialog, {
      camera: () => this._choose('camera'),
      gallery: () => this._choose('library'),
      save: () => this._saveAvatar(),
      back: () => this.parent.goBack(),
    });
    this.jqDialog = dialog;
    this.parent.showDialog(dialog);
  }

  async _saveAvatar(): Promise<void> {
    const { parent, imageData } = this;
    if (!imageData) return;
    const resource = this._resource;
    const payload = { image_data: imageData };
    const context = { method: '_saveAvatar', resource, payload, action: 'upload image' };
    const asker = { parent, className: 'DMAvatar' };
    const answer = attempt(asker, askServer(parent, 'POST', resource, payload), context);
    const reply = await parent.coverWhile(answer);
    if (reply === undefined) return;
    if (this.imageData === imageData) this._keep(false); // another may have been chosen meanwhile
    parent.showNotification('Your avatar has been saved.');
    parent.reloadMedia(resource);
  }

  private get _resource(): `/user/${number}/avatar` {
    return `/user/${this.parent.userId ?? 0}/avatar`;
  }

  private async _choose(source: PictureOptions['source']): Promise<void> {
    const shell = phone();
    if (!shell) {
      this.parent.showNotification('No camera available. Try on an Android or IOS device.', {
        type: 'error',
      });
      return;
    }
    try {
      const options = { source, width: 144, height: 144, edit: true, front: true, quality: 100 };
      this._show(await shell.takePicture(options));
    } catch (error) {
      tellNoPicture(this.parent, error);
    }
  }

  private _show(picture: string): void {
    if (!this.jqDialog) return;
    // The element before may still wait for the user's former picture.
    const image = new Image();
    image.alt = '';
    image.src = `data:image/jpeg;base64,${picture}`;
    part(this.jqDialog, 'img', HTMLImageElement).replaceWith(image);
    this._keep(picture);
  }

  private _keep(picture: string | false): void {
    this.imageData = picture;
    this.jqDialog?.querySelector('[data-action=save]')?.toggleAttribute('disabled', !picture);
  }
}
