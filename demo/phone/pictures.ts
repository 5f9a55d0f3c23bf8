type Size = { width: number; height: number };

function toJpeg(size: Size, draw: (canvas: CanvasRenderingContext2D) => void): string {
  const canvas = Object.assign(document.createElement('canvas'), size);
  const context = canvas.getContext('2d');
  if (context) draw(context);
  return canvas.toDataURL('image/jpeg').replace(/^.*,/, '');
}

/** A sample picture, as JPEG in base64. */
export function drawPicture({ width, height }: Size): string {
  return toJpeg({ width, height }, canvas => {
    canvas.fillStyle = '#7cc0f2';
    canvas.fillRect(0, 0, width, height);
    canvas.fillStyle = '#0b5c96';
    canvas.beginPath();
    canvas.arc(width / 2, height * 0.38, height * 0.18, 0, 7);
    canvas.arc(width / 2, height * 1.02, height * 0.4, 0, 7);
    canvas.fill();
  });
}

/** A second of film. */
export async function recordVideo(): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 240 });
  const context = canvas.getContext('2d');
  const recorder = new MediaRecorder(canvas.captureStream(10));
  const pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  const ended = new Promise(resolve => {
    recorder.onstop = resolve;
  });
  recorder.start();
  for (let frame = 0; frame < 10 && context; frame++) {
    context.fillStyle = `hsl(${200 + frame * 6} 60% 45%)`;
    context.fillRect(0, 0, 320, 240);
    context.fillStyle = '#fff';
    context.fillRect(frame * 28, 100, 40, 40);
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  recorder.stop();
  await ended;
  return new Blob(pieces, { type: 'video/webm' });
}
