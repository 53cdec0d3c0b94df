/*
 * Shows a table with a row for each file: its name, its present time and the one it would get.
 * Nothing is worked out here: both times come from functions of the caller, so the last column
 * follows what is typed. Paths serve as row keys and must therefore be unique.
 */
import { nameOf } from '../../../common/base/paths.ts';
import { useI18n } from '../../i18n/index.ts';
import { formatCreationTimeForDisplay } from '../../state/index.ts';
import { tooltipWhenCut } from '../../ui/index.ts';
import { LongTable } from '../geotagging/LongTable.tsx';
import styles from './NewTimes.module.css';

interface NewTimesProps {
  filePaths: readonly string[];
  timeOf: (filePath: string) => string | null | undefined;
  /** Nothing while no time is typed. */
  newTimeOf: (filePath: string) => string | undefined;
}

/** Lists the times that several files will get from Apply. */
export function NewTimes({ filePaths, timeOf, newTimeOf }: NewTimesProps) {
  const { t } = useI18n();
  const columns = [
    { title: t('gpx.columnFile') },
    { title: t('time.current'), width: '33%' },
    { title: t('time.newTime'), width: '33%' },
  ];
  // Dashes stand for whatever has no displayable time: a file without a capture time, or the whole
  // last column before a time is typed.
  const shown = (time: string | null | undefined) => formatCreationTimeForDisplay(time) ?? '------';
  return (
    <div className={styles.newTimes}>
      <LongTable columns={columns} rows={filePaths} keyOf={(filePath) => filePath}>
        {(filePath) => (
          <>
            <td {...tooltipWhenCut}>{nameOf(filePath)}</td>
            <td>{shown(timeOf(filePath))}</td>
            <td>{shown(newTimeOf(filePath))}</td>
          </>
        )}
      </LongTable>
    </div>
  );
}
