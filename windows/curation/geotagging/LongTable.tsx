import { clamp } from 'es-toolkit';
import { type ReactNode, type UIEvent, useState } from 'react';
import styles from './LongTable.module.css';

/** As in the style sheet. */
const ROW_HEIGHT = 32;
const ROWS_BEFORE = 10;
const ROWS_DRAWN = 40;

interface LongTableProps<Row> {
  columns: readonly { title: string; width?: string }[];
  rows: readonly Row[];
  /** The cells of a row. */
  children: (row: Row) => ReactNode;
  keyOf: (row: Row) => string;
}

/** A table for a whole library: of its rows, only those in view and some around them are drawn. */
export function LongTable<Row>({ columns, rows, children, keyOf }: LongTableProps<Row>) {
  const [top, setTop] = useState(0);
  const follow = ({ currentTarget }: UIEvent) => setTop(Math.floor(currentTarget.scrollTop / ROW_HEIGHT));
  const first = clamp(top - ROWS_BEFORE, 0, Math.max(0, rows.length - ROWS_DRAWN));
  const drawn = rows.slice(first, first + ROWS_DRAWN);

  return (
    <div className={styles.scroller} onScroll={follow}>
      <table className={styles.table} aria-rowcount={rows.length + 1}>
        <thead>
          <tr>
            {columns.map(({ title, width }) => (
              <th key={title} style={{ width }}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <Gap rows={first} />
          {drawn.map((row, index) => (
            <tr key={keyOf(row)} aria-rowindex={first + index + 2}>
              {children(row)}
            </tr>
          ))}
          <Gap rows={rows.length - first - drawn.length} />
        </tbody>
      </table>
    </div>
  );
}

const Gap = ({ rows }: { rows: number }) =>
  rows > 0 && <tr aria-hidden style={{ height: rows * ROW_HEIGHT }} />;
