/*
 * Starts with what the platform gates allow, then asks once per mount for the real capability and
 * replaces the whole offer with the answer.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '../../../common/base/errors.ts';
import type { HeifNativeCapability } from '../../../common/export/exportFile.ts';
import { canUseNativeHeif422Export, canUseNativeHeifExport } from '../../../common/export/platformGates.ts';

/** Which HEIF can be written. Until the trial encode has answered, whatever the platform allows. */
export function useHeifOffer(): HeifNativeCapability {
  const [offer, setOffer] = useState<HeifNativeCapability>(() => ({
    supported: canUseNativeHeifExport(),
    supports422: canUseNativeHeif422Export(),
  }));
  useEffect(() => {
    // Without platform support the initial offer is final and carries no error. A failed request
    // withdraws HEIF and keeps the message for the hint.
    if (!canUseNativeHeifExport()) return;
    window.vexaAPI
      .exportGetHeifNativeCapability()
      .then(setOffer, (error) => setOffer({ supported: false, supports422: false, error: messageOf(error) }));
  }, []);
  return offer;
}
