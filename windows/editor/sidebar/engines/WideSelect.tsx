import type { ComponentProps } from 'react';
import { Select } from '../../../ui/index.ts';
import panel from '../panel.module.css';

/** A select under its label, for options that need the sidebar's whole width. */
export function WideSelect<Value extends string>(select: ComponentProps<typeof Select<Value>>) {
  return (
    <div className={panel.stacked}>
      <Select {...select} />
    </div>
  );
}
