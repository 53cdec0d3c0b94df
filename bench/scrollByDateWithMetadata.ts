/*
 * Measures scrolling in date order while metadata is still arriving.
 */
import { scrollWhileMetadataArrives } from './metadataArriving.ts';

export const figure = scrollWhileMetadataArrives('date');
