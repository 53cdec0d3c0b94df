/** The data URL of a JPEG or a PNG. */
export function dataUrlOf(picture: Buffer): string {
  const isPng = picture.toString('latin1', 0, 4) === '\x89PNG';
  return `data:image/${isPng ? 'png' : 'jpeg'};base64,${picture.toString('base64')}`;
}
