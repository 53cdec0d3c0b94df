/** The record with some fields replaced; the same object when no field differs. */
export function mergeIfChanged<Fields extends object>(record: Fields, changes: Partial<Fields>): Fields {
  for (const field in changes)
    if (!Object.is(changes[field], record[field])) return { ...record, ...changes };
  return record;
}
