import type { ComponentProps, KeyboardEvent } from 'react';
import { Select } from '../../../ui/index.ts';
import panel from '../panel.module.css';

/** A list that was closed by key leaves the focus on its select, where the next shortcut would choose an option. */
function giveKeysBack({ target }: KeyboardEvent): void {
  if (target instanceof HTMLSelectElement && !target.matches(':open')) target.blur();
}

/** A select under its label, for options that need the sidebar's whole width. */
export function WideSelect<Value extends string>(select: ComponentProps<typeof Select<Value>>) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it listens for the select inside it.
    <div className={panel.stacked} onKeyUp={giveKeysBack}>
      <Select {...select} />
    </div>
  );
}
