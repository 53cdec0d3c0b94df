// A process of its own for computer vision: it inpaints and finds straight lines. The library takes long to load,
// blocks while it works, and never gives memory back.

import { messageOf } from '../../common/base/errors.ts';
import { findSegments } from './findSegments.ts';
import { inpaint } from './inpaint.ts';
import type { VisionAnswer, VisionQuestion } from './messages.ts';
import { type Cv, loadCv } from './openCv.ts';

// The terminal that shows the log may have been closed.
process.stdout.on('error', () => {});
const library = loadCv().catch(messageOf);

process.on('message', async (question: VisionQuestion) => process.send?.(await answer(question)));
process.on('disconnect', () => process.exit());

async function answer(question: VisionQuestion): Promise<VisionAnswer> {
  const cv = await library;
  if (typeof cv === 'string') return { ok: false, error: cv, failedAt: 'load' };
  try {
    return { ok: true, result: workOn(cv, question) };
  } catch (error) {
    // The library throws the addresses of its errors. After any other it may be damaged, and the process ends.
    if (typeof error !== 'number') throw error;
    return { ok: false, error: cv.exceptionFromPtr(error).msg.trim(), failedAt: 'work' };
  }
}

function workOn(cv: Cv, question: VisionQuestion) {
  switch (question.task) {
    case 'load':
      return null;
    case 'inpaint':
      return inpaint(cv, question.repair);
    case 'findSegments':
      return findSegments(cv, question.picture);
  }
}
