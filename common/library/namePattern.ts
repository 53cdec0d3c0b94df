/**
 * Whether a file name holds a pattern anywhere, in capitals or not. "*" stands for any characters, "?" for one. Each
 * part between stars is looked for once, from where the last one ended, so that no pattern takes long on any name.
 */
export function createNameMatcher(pattern: string): (fileName: string) => boolean {
  const parts = pattern
    .normalize()
    .split('*')
    .filter(Boolean)
    .map((part) => new RegExp(part.replace(/[\\^$.+()[\]{}|/]/g, '\\$&').replaceAll('?', '.'), 'gisu'));
  // Some file systems keep accents and sound marks apart from their letters. Plain letters need not care.
  const canMeetMarks = /[^ -~]|\?/.test(pattern);

  return (fileName) => {
    const name = canMeetMarks ? fileName.normalize() : fileName;
    let end = 0;
    for (const part of parts) {
      part.lastIndex = end;
      if (!part.test(name)) return false;
      end = part.lastIndex;
    }
    return true;
  };
}
