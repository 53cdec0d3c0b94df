/** Paths in the order in which they came. Any may leave early. */
export class WaitingLine extends Set<string> {
  /** Kept between calls: a new iterator is slow on a large Set from which many leading entries were deleted. */
  #upNext = this.values();
  #first: string | undefined;

  /** It stays the first until it is deleted. */
  first(): string | undefined {
    if (this.#first !== undefined && this.has(this.#first)) return this.#first;
    this.#first = this.#upNext.next().value;
    if (this.#first !== undefined) return this.#first;
    // An iterator that has reached the end does not see what is added later.
    this.#upNext = this.values();
    this.#first = this.#upNext.next().value;
    return this.#first;
  }
}
