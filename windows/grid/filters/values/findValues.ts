/** The values whose text contains the search, ignoring spaces, case and character width. */
export function findValues<Value extends { text: string }>(
  values: readonly Value[],
  sought: string,
): readonly Value[] {
  const query = foldForSearch(sought);
  return query ? values.filter(({ text }) => foldForSearch(text).includes(query)) : values;
}

const foldForSearch = (text: string) => text.normalize('NFKC').toLowerCase().replaceAll(/\s/g, '');
