/**
 * SQL that picks the rows of a list. The list is bound as one JSON array, so it can name the whole library: a
 * value for each path would end at the database's limit, and is slower.
 */
export const IN_LIST = 'IN (SELECT value FROM json_each(?))';

export function asList(values: readonly (string | number)[]): string {
  return JSON.stringify(values);
}
