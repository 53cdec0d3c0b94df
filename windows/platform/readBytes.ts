/** Reads the bytes at an address of the main process into a new buffer. */
export type ReadBytes = (
  address: string,
  byteLength: number,
  signal?: AbortSignal,
) => Promise<Uint8Array<ArrayBuffer>>;

export const readBytes: ReadBytes = async (address, byteLength, signal) => {
  const { ok, body } = await fetch(address, { signal });
  if (!ok || !body) throw new Error('The pixels are no longer there');

  const bytes = new Uint8Array(byteLength);
  let received = 0;
  // A reader that writes into our buffer directly would be slower: it hands the whole buffer over for each small part.
  for await (const part of body) {
    bytes.set(part, received);
    received += part.length;
  }
  if (received < bytes.length) throw new Error('Only a part of the pixels has arrived');
  return bytes;
};
