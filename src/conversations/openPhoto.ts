import { markup, onDoubleTap, openPopup } from '../ui';
import './openPhoto.css';

/** Shows a photo that has been loaded over the page: as wide as the screen, to zoom with two fingers or a double tap, and to drag. */
export function openPhoto(photo: HTMLImageElement): void {
  const viewer = markup`
    <div class="k7r-dm-photo">
      <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>
      <div class="k7r-dm-photo-frame"><img alt="Photo"></div>
    </div>`.toElement();
  const frame = viewer.querySelector<HTMLElement>('.k7r-dm-photo-frame');
  const picture = viewer.querySelector('img');
  if (!frame || !picture) return;
  picture.src = photo.src;
  const closed = new AbortController();
  openPopup(viewer, { dim: true, label: 'Photo', onClosed: () => closed.abort() });
  const shown = new PhotoFrame(frame, picture, { width: photo.naturalWidth, height: photo.naturalHeight });
  addEventListener('resize', () => shown.fit(), { signal: closed.signal });
}

interface Point {
  x: number;
  y: number;
}

/** Keeps the photo over all of its frame, wherever fingers move it, or in its middle while it is too small for that. */
class PhotoFrame {
  /** At which the photo is as wide as its frame. */
  private _fit = 1;
  private _width = 0;
  private _height = 0;
  private _scale = 1;
  private _x = 0;
  private _y = 0;
  private readonly _fingers = new Map<number, Point>();
  private _pinch: { distance: number; scale: number } | undefined;

  constructor(
    private readonly _frame: HTMLElement,
    private readonly _picture: HTMLImageElement,
    private readonly _size: { width: number; height: number },
  ) {
    _picture.style.width = `${_size.width}px`;
    this.fit();

    onDoubleTap(_frame, event => {
      const isFitted = this._scale === this._fit;
      this._zoom(isFitted ? this._fit * 1.5 : this._fit, this._placeOf(event, _frame));
    });
    _frame.addEventListener('pointerdown', event => {
      _frame.setPointerCapture(event.pointerId);
      this._fingers.set(event.pointerId, this._placeOf(event, _frame));
      this._startPinch();
    });
    _frame.addEventListener('pointermove', event => {
      const before = this._fingers.get(event.pointerId);
      if (before) this._move(event.pointerId, before, this._placeOf(event, _frame));
    });
    for (const end of ['pointerup', 'pointercancel'] as const)
      _frame.addEventListener(end, ({ pointerId }) => {
        this._fingers.delete(pointerId);
        this._startPinch();
      });
  }

  /** Also when the phone is turned. */
  fit(): void {
    const { width, height } = this._size;
    this._width = document.documentElement.clientWidth - 30;
    this._fit = this._width / width;
    this._scale = this._fit;
    Object.assign(this._frame.style, { width: `${this._width}px`, height: `${height * this._fit}px` });
    this._height = this._frame.clientHeight; // a long photo has more than the screen has room for
    this._draw();
  }

  private _placeOf({ clientX, clientY }: MouseEvent, frame: HTMLElement): Point {
    const { left, top } = frame.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  /** Two fingers zoom, one drags, three do nothing. */
  private _startPinch(): void {
    const [one, other, third] = this._fingers.values();
    this._pinch = one && other && !third ? { distance: distance(one, other), scale: this._scale } : undefined;
  }

  private _move(finger: number, before: Point, now: Point): void {
    this._fingers.set(finger, now);
    const [one, other] = this._fingers.values();
    if (this._pinch && one && other) {
      const stretch = distance(one, other) / this._pinch.distance - 1;
      const largest = Math.max(1.1, this._fit * 1.5);
      const wanted = this._pinch.scale * (stretch * 0.7 + 1);
      const middle = { x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 };
      this._zoom(Math.min(largest, Math.max(this._fit, wanted)), middle);
    } else if (!other) {
      this._x += now.x - before.x;
      this._y += now.y - before.y;
      this._draw();
    }
  }

  /** What lies at this place stays there. */
  private _zoom(scale: number, { x, y }: Point): void {
    const growth = scale / this._scale;
    this._x = x - (x - this._x) * growth;
    this._y = y - (y - this._y) * growth;
    this._scale = scale;
    this._draw();
  }

  private _draw(): void {
    const { width, height } = this._size;
    this._x = Math.min(0, Math.max(this._width - width * this._scale, this._x));
    const room = this._height - height * this._scale;
    this._y = room > 0 ? room / 2 : Math.min(0, Math.max(room, this._y));
    this._picture.style.transform = `translate(${this._x}px, ${this._y}px) scale(${this._scale})`;
  }
}

function distance(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}
