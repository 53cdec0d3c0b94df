/** What is done, and the function that does it: a list of these reads as the order that it keeps. */
export type Steps = readonly (readonly [what: string, run: () => unknown])[];

/** Holds the place of a step whose capability is still to come. */
export const toCome = () => {};
