import type { Database, RunResult, Statement } from 'better-sqlite3';

let connection: Database | undefined;

/** Set while the library is open. */
export function setConnection(opened: Database | undefined): void {
  connection = opened;
}

export function connectionIfOpen(): Database | undefined {
  return connection;
}

/** False before the start has opened it, and while its data are being reset. */
export const isLibraryOpen = (): boolean => connection !== undefined;

/** The one connection to the library database. Everything runs on it, in turn, on the main event loop. */
export function library(): Database {
  if (connection === undefined) throw new Error('The library database is not open');
  return connection;
}

/** A fixed statement: prepared at its first use, then reused as long as the library is open. */
export function statement<Given extends unknown[], Row = unknown>(sql: string) {
  let prepared: Statement<Given, Row> | undefined;
  const ready = () => {
    if (prepared?.database !== library()) prepared = library().prepare<Given, Row>(sql);
    return prepared;
  };
  return {
    get: (...given: Given): Row | undefined => ready().get(...given),
    all: (...given: Given): Row[] => ready().all(...given),
    run: (...given: Given): RunResult => ready().run(...given),
  };
}

/** Runs the changes as one: all of them are stored, or, when one fails, none. May be nested. */
export function inTransaction<Result>(changes: () => Result): Result {
  return library().transaction(changes).immediate();
}
