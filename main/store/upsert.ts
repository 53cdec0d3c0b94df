/**
 * SQL that stores a record, with its columns bound by their names. A row that is there keeps the columns that only a newer
 * version of the application knows: replaced as a whole, it would lose them.
 */
export function upsertSql(table: string, key: readonly string[], columns: readonly string[]): string {
  const all = [...key, ...columns];
  return `INSERT INTO ${table} (${all}) VALUES (${all.map((column) => `@${column}`)})
    ON CONFLICT (${key}) DO UPDATE SET ${columns.map((column) => `${column} = excluded.${column}`)}`;
}
