/** A RAW file that holds nothing but its preview, from which it has its orientation too. */
export function rawAround(jpeg: Buffer): Buffer {
  const header = Buffer.alloc(92);
  header.write('FUJIFILMCCD-RAW ');
  header.writeUInt32BE(header.length, 84);
  header.writeUInt32BE(jpeg.length, 88);
  return Buffer.concat([header, jpeg]);
}
