/** The record with some fields replaced; the same when they are what they were. */
export function merged<Fields extends object>(record: Fields, changes: Partial<Fields>): Fields {
  for (const field in changes)
    if (!Object.is(changes[field], record[field])) return { ...record, ...changes };
  return record;
}
