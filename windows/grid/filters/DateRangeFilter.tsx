import { type ChangeEvent, useId } from 'react';
import { useDateLanguage, useI18n } from '../../i18n/index.ts';
import { Popover, tooltip } from '../../ui/index.ts';
import styles from './DateRangeFilter.module.css';
import { ChosenCount, FilterButton } from './FilterButton.tsx';

interface DateRangeFilterProps {
  /** As YYYY-MM-DD. */
  dateFrom: string | null;
  dateTo: string | null;
  onChange: (dateFrom: string | null, dateTo: string | null) => void;
}

export function DateRangeFilter({ dateFrom, dateTo, onChange }: DateRangeFilterProps) {
  const { t } = useI18n();
  const id = useId();
  const isActive = dateFrom !== null || dateTo !== null;
  return (
    <>
      <FilterButton
        isActive={isActive}
        popoverTarget={id}
        {...(isActive && tooltip(`${t('filters.date')}: ${dateFrom ?? ''} - ${dateTo ?? ''}`))}
      >
        <span className={styles.days}>{isActive ? dateRangeText(dateFrom, dateTo) : t('filters.date')}</span>
        <ChosenCount count={0} />
      </FilterButton>
      <Popover id={id} label={t('filters.date')} width={200}>
        <DayField label={t('filters.from')} day={dateFrom} onChange={(day) => onChange(day, dateTo)} />
        <DayField label={t('filters.to')} day={dateTo} onChange={(day) => onChange(dateFrom, day)} />
      </Popover>
    </>
  );
}

interface DayFieldProps {
  label: string;
  day: string | null;
  onChange: (day: string | null) => void;
}

/** Keeps the typed text locally, so that an incomplete date (or the year 2 on the way to 2024) doesn't filter. */
function DayField({ label, day, onChange }: DayFieldProps) {
  const change = ({ target: { value, validity } }: ChangeEvent<HTMLInputElement>) => {
    if (!validity.badInput && !value.startsWith('0')) onChange(value || null);
  };
  const language = useDateLanguage();
  return (
    <label className={styles.field}>
      {label}
      <input
        key={language}
        lang={language}
        type="date"
        className={styles.day}
        defaultValue={day ?? ''}
        onChange={change}
      />
    </label>
  );
}

/** Both days, or what there is of them, as month and day. Days are given as YYYY-MM-DD. */
export function dateRangeText(from: string | null, to: string | null): string {
  const day = (date: string | null) => date?.split('-').slice(1).map(Number).join('/') ?? '';
  return `${day(from)} - ${day(to)}`.trim();
}
