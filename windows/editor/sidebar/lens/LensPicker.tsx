/*
 * Lets the user pick one of the lenses that the lookup found, in two steps: first the maker, then
 * the model. The button and the popover are tied together by an id, and the rows that pick a lens
 * use the same id to close the popover. Without candidates, the label stands alone as plain text.
 */
import { ChevronLeft, ChevronRight, ChevronsUpDown } from 'lucide-react';
import { useId, useState } from 'react';
import { type LensDecision, lensfunMakerGroups, pickLens } from '../../../edit/index.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Button, Icon, Popover, tooltipWhenCut } from '../../../ui/index.ts';
import { applyLensChange } from '../../session/actions.ts';
import panel from '../panel.module.css';
import styles from './lens.module.css';

interface LensListProps {
  decision: LensDecision;
  selectedMakerKey: string | null;
}

/** Shows the database's lens that is in effect, and opens the list of the others. */
export function LensPicker({ label, ...list }: LensListProps & { label: string }) {
  const caption = useI18n().t('edit.lens.profile');
  // Unique to this instance, so that a button can't open the popover of another picker.
  const id = useId();
  // While a lookup runs, the button is disabled and the popover isn't rendered. A list that was
  // open goes away with its chosen maker, and the next one starts at the makers.
  const { probe, isProbing } = list.decision.lookup;
  return (
    <div>
      <div className={panel.line}>{caption}</div>
      {probe?.candidates.length ? (
        <div className={panel.chooser}>
          <Button popoverTarget={id} disabled={isProbing}>
            <span {...tooltipWhenCut}>{label}</span>
            <Icon shape={ChevronsUpDown} />
          </Button>
        </div>
      ) : (
        <p className={panel.help}>{label}</p>
      )}
      {!isProbing && (
        <Popover id={id} label={caption} width={360} side="above" align="end">
          <LensList popoverId={id} {...list} />
        </Popover>
      )}
    </div>
  );
}

/**
 * The makers, or the lenses of one of them. While the list is open, the editor takes no keys, so Escape closes only it.
 */
function LensList({ decision, selectedMakerKey, popoverId }: LensListProps & { popoverId: string }) {
  const { t } = useI18n();
  const [openKey, setOpenKey] = useState<string>();
  const { probe } = decision.lookup;
  const makers = lensfunMakerGroups(probe?.candidates ?? []);
  // Searched anew at each render. If new candidates no longer include the open maker, nothing is
  // found and the list falls back to the makers.
  const openMaker = makers.find(({ key }) => key === openKey);
  // A null key stands for the automatic choice. The button targets the popover that it lies in, so
  // the click that picks a lens also closes the list, with no state for it here.
  const lensRow = (key: string | null, name: string, isSelected: boolean) => (
    <button
      key={key}
      type="button"
      popoverTarget={popoverId}
      onClick={() => applyLensChange(pickLens(decision, key))}
    >
      <span>{name}</span>
      {isSelected && <span className={panel.tag}>{t('edit.selected')}</span>}
    </button>
  );
  // The key changes with each step between makers and lenses, so React builds a new element, and a
  // scroll position in one list isn't carried over to the other.
  return (
    <div key={openKey} className={styles.list} data-kivo-modal-blocking="true">
      {probe?.autoSelectedCandidateLabel &&
        lensRow(
          null,
          `Auto: ${probe.autoSelectedCandidateLabel}`,
          !decision.subject.choices.lensfunCandidateKeyOverride,
        )}
      {openMaker ? (
        <>
          <button type="button" className={styles.back} onClick={() => setOpenKey(undefined)}>
            <Icon shape={ChevronLeft} />
            <span>{openMaker.label}</span>
          </button>
          {openMaker.candidates.map(({ key, model }) => lensRow(key, model, key === decision.candidate?.key))}
        </>
      ) : (
        makers.map(({ key, label, candidates }) => (
          <button
            key={key}
            type="button"
            aria-current={key === selectedMakerKey}
            onClick={() => setOpenKey(key)}
          >
            <span>{label}</span>
            <span className={panel.help}>{candidates.length}</span>
            <Icon shape={ChevronRight} />
          </button>
        ))
      )}
    </div>
  );
}
