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

export async function scalePicture(file: Blob, { width, height }: Size): Promise<string> {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, width / picture.width, height / picture.height);
  const size = { width: Math.round(picture.width * scale), height: Math.round(picture.height * scale) };
  return toJpeg(size, canvas => canvas.drawImage(picture, 0, 0, size.width, size.height));
}
