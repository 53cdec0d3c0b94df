import { foldForSearch } from '../../../../common/base/foldForSearch.ts';

/** The values whose text contains the search, ignoring spaces, case and character width. */
export function findValues<Value extends { text: string }>(
  values: readonly Value[],
  sought: string,
): readonly Value[] {
  const query = withoutSpaces(sought);
  return query ? values.filter(({ text }) => withoutSpaces(text).includes(query)) : values;
}

const withoutSpaces = (text: string) => foldForSearch(text).replaceAll(/\s/g, '');
