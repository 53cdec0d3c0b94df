let last: Promise<unknown> = Promise.resolve();

/** Whatever changes the trash is done one after the other: a unit can't be emptied while it is filled. */
export function inTurn<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  const answer = last.then(work);
  last = answer.catch(() => {});
  return answer;
}
