/** A film simulation that earlier versions had no name for, as their records still call it. */
const UNNAMED_ASTIA = 'Unknown (0x0120)';

interface ProfileCarrier {
  profile?: string | null;
  cameraMake?: string | null;
  cameraModel?: string | null;
}

function normalizeFujiProfileForRuntime(
  profile: string | null,
  cameraMake: string | null | undefined,
  cameraModel: string | null | undefined,
): string | null {
  const isUnnamed = profile === UNNAMED_ASTIA && /FUJI|X100/i.test(`${cameraMake} ${cameraModel}`);
  return isUnnamed ? 'Astia (Soft)' : profile;
}

/** The same record when its profile is right, else a copy. */
export function normalizeFujiProfileCarrierForRuntime<Carrier extends ProfileCarrier>(
  carrier: Carrier,
): Carrier {
  const stored = carrier.profile ?? null;
  const profile = normalizeFujiProfileForRuntime(stored, carrier.cameraMake, carrier.cameraModel);
  return profile === stored ? carrier : { ...carrier, profile };
}
