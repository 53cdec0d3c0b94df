import { NODATA_SENTINEL } from '../../../state/index.ts';

/** A value as lists show it. */
export const valueText = (value: string) => (value === NODATA_SENTINEL ? 'nodata' : value);
