const WIDTH = 140;
const HEIGHT = 100;

/** What hangs at the pointer while files are dragged, as a PNG; undefined for a file without a thumbnail. */
export async function buildDragImage(
  thumbnailUrl: string | undefined,
  fileCount: number,
): Promise<string | undefined> {
  const picture = thumbnailUrl && (await loadForCanvas(thumbnailUrl));
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH + 24;
  canvas.height = HEIGHT + 24;
  const context = canvas.getContext('2d');
  if (!picture || !context) return undefined;

  if (fileCount > 1) {
    drawSheet(context, 8, '#3f3f46');
    drawSheet(context, 4, '#52525b');
  }
  drawPicture(context, picture);
  if (fileCount > 1) drawCount(context, String(fileCount));
  return canvas.toDataURL('image/png');
}

/** Loads the picture again with CORS: the card's own image would taint the canvas. */
async function loadForCanvas(url: string): Promise<HTMLImageElement | undefined> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = url;
  try {
    await image.decode();
    return image;
  } catch (error) {
    console.warn('[drag]', url, error);
    return undefined;
  }
}

function drawSheet(context: CanvasRenderingContext2D, offset: number, color: string): void {
  context.beginPath();
  context.roundRect(offset, offset, WIDTH, HEIGHT, 8);
  context.fillStyle = color;
  context.fill();
}

function drawPicture(context: CanvasRenderingContext2D, picture: HTMLImageElement): void {
  context.save();
  context.beginPath();
  context.roundRect(0, 0, WIDTH, HEIGHT, 8);
  context.clip();
  context.drawImage(picture, 0, 0, WIDTH, HEIGHT);
  context.restore();
  context.strokeStyle = 'rgb(255 255 255 / 15%)';
  context.stroke();
}

function drawCount(context: CanvasRenderingContext2D, count: string): void {
  context.font = 'bold 13px system-ui, sans-serif';
  const width = Math.max(24, context.measureText(count).width + 12);
  context.beginPath();
  context.roundRect(WIDTH - width / 2, -2, width, 22, 11);
  context.save();
  context.shadowColor = 'rgb(0 0 0 / 40%)';
  context.shadowBlur = 4;
  context.shadowOffsetY = 1;
  context.fillStyle = '#ef4444';
  context.fill();
  context.restore();
  context.strokeStyle = '#ffffff';
  context.lineWidth = 2;
  context.stroke();
  context.fillStyle = '#ffffff';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(count, WIDTH, 9);
}
