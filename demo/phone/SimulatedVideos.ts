import type { CaptureError, CaptureOptions, PhoneVideos, StoredVideo } from '../../src/phone';
import { Question } from './Question';
import type { SimulatedPhone } from './SimulatedPhone';

export interface VideoFile extends Pick<StoredVideo, 'name' | 'duration'> {
  data: Blob;
  /** Other apps see it. */
  inGallery: boolean;
}

/** The files outlive a restart; their addresses don't. */
export class SimulatedVideos implements PhoneVideos {
  /** Answered with what was recorded. */
  readonly camera = new Question<CaptureOptions, Omit<VideoFile, 'inGallery'> | CaptureError>();
  private readonly _paths = new Map<VideoFile, string>();

  constructor(private readonly _phone: SimulatedPhone) {}

  get files(): readonly VideoFile[] {
    return this._phone.kept?.videos ?? [];
  }

  async capture(options: CaptureOptions): Promise<StoredVideo[]> {
    const answer = await this.camera.ask(options);
    if ('code' in answer) throw answer;
    const file = { ...answer, inGallery: this._phone.platform === 'Android' };
    await this._phone.keep(({ videos }) => videos.push(file));
    return [this._told(file)];
  }

  async keep({ fullPath }: StoredVideo): Promise<StoredVideo> {
    const file = this._at(fullPath);
    await this._phone.keep(() => {
      file.inGallery = false;
    });
    return this._told(file);
  }

  async list(): Promise<StoredVideo[]> {
    return this.files.filter(({ inGallery }) => !inGallery).map(file => this._told(file));
  }

  async remove(fullPath: string): Promise<void> {
    const file = this._at(fullPath);
    URL.revokeObjectURL(fullPath);
    this._paths.delete(file);
    await this._phone.keep(kept => {
      kept.videos = kept.videos.filter(other => other !== file);
    });
  }

  private _told(file: VideoFile): StoredVideo {
    const { name, duration, data } = file;
    const fullPath = this._paths.get(file) ?? URL.createObjectURL(data);
    this._paths.set(file, fullPath);
    return { fullPath, name, type: data.type, size: data.size, duration };
  }

  private _at(fullPath: string): VideoFile {
    const file = this.files.find(it => this._paths.get(it) === fullPath);
    if (!file) throw { code: 1, message: 'File not found' };
    return file;
  }
}
