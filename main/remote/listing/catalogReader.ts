// The thread that reads, sorts and filters the library for phones.
import { parentPort, workerData } from 'node:worker_threads';
import { messageOf } from '../../../common/base/errors.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { catalogQuestions } from './catalogQuestions.ts';

setUserDataFolder(workerData);

/** Null when nothing more will be asked. */
type Question = [name: keyof typeof catalogQuestions, ...given: unknown[]] | null;

parentPort?.on('message', (question: Question) => {
  if (!question) {
    parentPort?.close();
    return;
  }
  const [name, ...given] = question;
  try {
    const answer = Reflect.apply(catalogQuestions[name], undefined, given);
    // The bytes of a listing are transferred, not copied.
    parentPort?.postMessage({ answer }, name === 'listing' ? [answer.others.buffer] : []);
  } catch (error) {
    parentPort?.postMessage({ failure: messageOf(error) });
  }
});
