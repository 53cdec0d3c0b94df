// A process of its own: it holds the lens database, whose reading would block the main process for a while, finds the
// lens of a shot in it and computes that lens's map.
import { answerQuestion } from './answerQuestion.ts';
import type { LensQuestion } from './messages.ts';

process.on('message', (question: LensQuestion) => process.send?.(answerQuestion(question)));
process.on('disconnect', () => process.exit());
