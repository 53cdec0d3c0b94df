import { Mutex } from 'es-toolkit';
import { withLock } from '../../common/base/withLock.ts';

const mutex = new Mutex();

/** Whatever changes the trash is done one after the other: a unit can't be emptied while it is filled. */
export const withTrashLock = <Result>(work: () => Promise<Result>): Promise<Result> => withLock(mutex, work);
