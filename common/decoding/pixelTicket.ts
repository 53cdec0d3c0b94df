/**
 * Stands in a message for a large buffer, which would be copied twice on the way and may crash the window. The bytes
 * themselves travel through our media scheme. A ticket is a secret of one window, and good for one transfer.
 */
export interface PixelTicket {
  token: string;
  byteLength: number;
}

/** A record as it travels: with a ticket in place of its `pixelData`. */
export type Ticketed<Picture extends { pixelData: Uint8Array }> = Omit<Picture, 'pixelData'> & {
  pixels: PixelTicket;
};

/** The same for an encoded picture: a JPEG of the highest quality can have a hundred megabytes. */
export type TicketedFile<File extends { data: Uint8Array }> = Omit<File, 'data'> & { data: PixelTicket };

/** In a media address, a ticket's token, behind this prefix, takes the place of a file's path. */
export const PIXEL_ADDRESS_PREFIX = 'pixels-';
