import { open } from 'node:fs/promises';

/** Two formats of one maker share the extension .r3d. The newer one begins as other movie files do. */
export async function redCodecTypeOf(filePath: string): Promise<'R3D' | 'R3D NE'> {
  try {
    await using file = await open(filePath);
    const { buffer } = await file.read(Buffer.alloc(4), 0, 4, 4);
    return buffer.toString('latin1') === 'ftyp' ? 'R3D NE' : 'R3D';
  } catch {
    return 'R3D';
  }
}
