/** The texts that hold what was typed, whatever the blanks, capitals and widths of its letters. */
export function findValues<Value extends { text: string }>(
  values: readonly Value[],
  sought: string,
): readonly Value[] {
  const letters = lettersOf(sought);
  return letters ? values.filter(({ text }) => lettersOf(text).includes(letters)) : values;
}

const lettersOf = (text: string) => text.normalize('NFKC').toLowerCase().replaceAll(/\s/g, '');
