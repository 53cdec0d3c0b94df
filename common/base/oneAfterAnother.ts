/** Makes a queue. Whatever is handed to it is done one after the other, also when something before it has failed. */
export function oneAfterAnother() {
  let last: Promise<unknown> = Promise.resolve();
  return <Answer>(work: () => Promise<Answer>): Promise<Answer> => {
    const answer = last.then(work);
    last = answer.catch(() => {});
    return answer;
  };
}
