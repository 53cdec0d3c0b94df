/** Work that takes a while, by the path that it is for: whoever asks meanwhile shares the answer. */
export class SharedWork<Answer> {
  readonly #running = new Map<string, Promise<Answer>>();

  do(filePath: string, work: () => Promise<Answer>): Promise<Answer> {
    const running = this.#running.get(filePath);
    if (running) return running;
    const answer = work().finally(() => this.#running.delete(filePath));
    this.#running.set(filePath, answer);
    return answer;
  }
}
