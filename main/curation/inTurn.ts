import { oneAfterAnother } from '../../common/base/oneAfterAnother.ts';

/** Whatever changes the trash is done one after the other: a unit can't be emptied while it is filled. */
export const inTurn = oneAfterAnother();
