/*
 * Offers LibRaw's demosaicing, noise reduction and highlight options for the open still. The
 * values shown are derived from the edit together with the RAW settings, and each select commits
 * only its own field straight to the edit, with no apply step. The demosaic choice depends on the
 * sensor pattern: Bayer gets a list of algorithms, X-Trans gets a pass count, and any other
 * pattern gets neither. The remaining two selects appear for every pattern.
 */
import { useShallow } from 'zustand/react/shallow';
import { librawOptionsOf } from '../../../../common/edit/edit.ts';
import { useI18n } from '../../../i18n/index.ts';
import { commit } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { isDeveloping, sourcePathOf } from '../../session/selectors.ts';
import panel from '../panel.module.css';
import { StoredSection } from '../StoredSection.tsx';
import { cfaPatternOf } from './panelRules.ts';
import { WideSelect } from './WideSelect.tsx';

/** How LibRaw develops this still. Each choice decodes it again at once. */
export function LibrawPanel() {
  const { t } = useI18n();
  // Changes only the status and the help text; the selects stay usable during a decode.
  const isLoading = useEditor(isDeveloping);
  // The shallow comparison goes field by field, so an options object that is rebuilt with equal
  // values causes no new render. The pass count is a number in the edit but a string in the
  // select, so it is converted both ways: '1' is stored as 1 and anything else as 3.
  const options = useEditor(useShallow(({ edit, rawSettings }) => librawOptionsOf(edit, rawSettings)));
  // The pattern may change once the decode reports one, and the demosaic select changes with it.
  // For example, a .raf file starts as xtrans and shows the passes, but a report of bayer swaps in
  // the algorithm list, and non-cfa removes both.
  const pattern = useEditor((state) =>
    cfaPatternOf(sourcePathOf(state), state.picture?.developer?.cfaPattern),
  );
  return (
    <StoredSection
      name="libraw"
      title="LibRaw"
      hint={t('edit.libraw.toggle')}
      status={isLoading && <span className={panel.busy}>{t('edit.libraw.loading')}</span>}
    >
      <p className={panel.changingHelp}>{t(isLoading ? 'edit.libraw.loadingHelp' : 'edit.libraw.help')}</p>
      {pattern === 'bayer' && (
        <WideSelect
          label={t('edit.libraw.bayerDemosaic')}
          value={options.librawBayerDemosaic}
          options={[
            { value: 'ahd', label: `AHD — ${t('edit.libraw.adaptiveRecommended')}` },
            { value: 'aahd', label: `AAHD — ${t('edit.libraw.antiAliasedHighQuality')}` },
            { value: 'dcb', label: 'DCB — Edge-Enhanced' },
            { value: 'dht', label: `DHT — ${t('edit.libraw.highDetailSlowest')}` },
          ]}
          onChange={(librawBayerDemosaic) => commit({ librawBayerDemosaic })}
        />
      )}
      {pattern === 'xtrans' && (
        <WideSelect
          label={t('edit.libraw.xtransPassCount')}
          value={String(options.librawXtransPasses)}
          options={[
            { value: '3', label: `3-pass — ${t('edit.libraw.highQualityRecommended')}` },
            { value: '1', label: `1-pass — ${t('edit.libraw.faster')}` },
          ]}
          onChange={(passes) => commit({ librawXtransPasses: passes === '1' ? 1 : 3 })}
        />
      )}
      <WideSelect
        label={t('edit.libraw.fbdd')}
        value={options.librawFbddNr}
        options={[
          { value: 'off', label: `Off (${t('edit.option.default')})` },
          { value: 'light', label: t('edit.option.light') },
          { value: 'full', label: t('edit.option.aggressive') },
        ]}
        onChange={(librawFbddNr) => commit({ librawFbddNr })}
      />
      <WideSelect
        label={t('edit.libraw.highlightRecovery')}
        value={options.librawHighlightMode}
        options={[
          { value: 'clip', label: `Clip (${t('edit.option.default')})` },
          { value: 'blend', label: 'Blend' },
          { value: 'rebuild-3', label: `Rebuild 3 (${t('edit.option.light')})` },
          { value: 'rebuild-5', label: `Rebuild 5 (${t('edit.option.medium')})` },
          { value: 'rebuild-7', label: `Rebuild 7 (${t('edit.option.strong')})` },
          { value: 'rebuild-9', label: `Rebuild 9 (${t('edit.option.maximum')})` },
        ]}
        onChange={(librawHighlightMode) => commit({ librawHighlightMode })}
      />
    </StoredSection>
  );
}
