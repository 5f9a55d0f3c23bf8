import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { type CaptureError, camera, phone, phoneError, type StoredVideo } from '../phone';
import { type Markup, markup } from '../ui';
import template from './DMRecordVideoButton.html?raw';

/** A recording that is kept for a message. Its file leaves the phone with the session at the latest. */
export interface RecordedVideo extends StoredVideo {
  /** Deletes the file, once. False when that fails. */
  remove(): Promise<boolean>;
}

/** Part of the record of the composer that holds the button. */
export interface RecordVideoData {
  /** How many videos one recording may bring. */
  limit: number;
  /** The longest one, in seconds. */
  duration: number;
  /** The largest one, in megabytes. */
  size_limit: number;
  is_processing_video: boolean;
  /** Written anew after each recording. */
  list_videos_recorded: RecordedVideo[];
}

const defaults: ComponentDefaults<DMRecordVideoButton> = {
  templates: { k7r_tpl_dm_record_video_button: template },
  uiBindings: { is_processing_video: true },
  data: { limit: 1, duration: 59, size_limit: 20, is_processing_video: false, list_videos_recorded: [] },
};

const captureFailures: Record<CaptureError['code'], { type: 'warning' | 'error'; reason: string }> = {
  1: { type: 'warning', reason: 'Video recording cancelled by user.' },
  2: {
    type: 'error',
    reason: 'Please verify that the application has permission to access the camera.',
  },
  3: { type: 'error', reason: 'The camera or microphone failed to capture image or sound, try again.' },
};

/** Records a short video with the phone's camera, for the message that is being written. */
export class DMRecordVideoButton extends ComponentBase<RecordVideoData> {
  /** From the end of a recording until it can be attached. */
  isKeeping = false;

  constructor(parent: DAXELMobile, data: Partial<RecordVideoData> = {}) {
    super('DMRecordVideoButton', defaults, parent, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const button = this.renderTemplate('k7r_tpl_dm_record_video_button', this._data);
    button.querySelector('button')?.addEventListener('click', () => void this.record());
    return button;
  }

  /** One recording at a time. */
  async record(): Promise<void> {
    if (this._data.is_processing_video) return;
    const { limit, duration, size_limit } = this._data;
    this.data.is_processing_video = true;
    let recorded: StoredVideo[] = [];
    try {
      recorded = await camera().videos.capture({ limit, duration, quality: 0 });
    } catch (reason) {
      this._tellFailure(phoneError(reason).code);
      this.data.is_processing_video = false;
      return;
    }
    const fitting = recorded.filter(({ size }) => size <= size_limit * 2 ** 20);
    // One that is not wanted doesn't stay in the phone's gallery either.
    for (const video of recorded) if (!fitting.includes(video)) void _deleteVideoRecorded(video);
    if (fitting.length < recorded.length)
      this._tell(
        'error',
        'Recorded video exceeds size limit.',
        'Please record a new video again but with a shorter duration.',
      );
    this.isKeeping = true;
    try {
      const videos = await Promise.all(fitting.map(video => this._keep(video)));
      // The message may have been left meanwhile.
      if (this.signal.aborted) for (const video of videos) void video.remove();
      else this.data.list_videos_recorded = videos;
    } catch (reason) {
      for (const video of fitting) void _deleteVideoRecorded(video);
      console.error('The recorded video can not be used:', phoneError(reason).message);
      this._tell('error', 'Failed to load the video recorded.');
    }
    this.isKeeping = false;
    this.data.is_processing_video = false;
  }

  /** Android shows recordings to other apps until they have been moved. */
  private async _keep(video: StoredVideo): Promise<RecordedVideo> {
    if (phone()?.device.platform === 'Android') await this._obtainStorage();
    const kept = await camera().videos.keep(video);
    let removal: Promise<boolean> | undefined;
    const remove = () => {
      removal ??= _deleteVideoRecorded(kept);
      return removal;
    };
    this.parent.session.own(() => void remove());
    return { ...kept, remove };
  }

  private _obtainStorage(): Promise<void> {
    return new Promise((resolve, reject) =>
      this.parent.requestAndroidPermissions(
        ['READ_EXTERNAL_STORAGE', 'WRITE_EXTERNAL_STORAGE'],
        resolve,
        () => reject(new Error('User declined access to device storage - app permissions')),
      ),
    );
  }

  private _tellFailure(code: number): void {
    const failure = Object.entries(captureFailures).find(([known]) => Number(known) === code)?.[1];
    if (failure) this._tell(failure.type, 'Failed to record video.', failure.reason);
  }

  private _tell(type: 'warning' | 'error', headline: string, line: string | Markup = ''): void {
    if (this.signal.aborted) return;
    this.parent.showNotification(markup`<p><b><big>${headline}</big></b></p><p>${line}</p>`, { type });
  }
}

async function _deleteVideoRecorded({ fullPath }: StoredVideo): Promise<boolean> {
  try {
    await camera().videos.remove(fullPath);
    return true;
  } catch (reason) {
    console.error('A recorded video could not be deleted:', phoneError(reason).message);
    return false;
  }
}
