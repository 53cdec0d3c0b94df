/*
 * Asks the SDK helper about a NEF without rendering it. Both exported functions go through
 * `query`, which turns every unsuccessful status into null, and then let a record definition check
 * the untyped answer.
 */
import path from 'node:path';
import {
  defineRecord,
  listOf,
  nullable,
  numberField,
  refine,
  required,
  stringField,
} from '../../../common/base/record.ts';
import type { NikonAsShotInfo } from '../../../common/decoding/rawDecoding.ts';
import { NIKON_OUTPUT_COLOR_SPACE } from './renderOptions.ts';
import { askSdk } from './sdkHelper.ts';

/**
 * Pairs each key with a number counted up from `first`: `numbered(201, 'hlg-standard hlg-flat')`
 * gives 201 and 202. A key put in the middle of a list would shift all that follow it.
 */
const numbered = (first: number, keys: string) =>
  keys.split(' ').map((key, index) => [first + index, key] as const);

/** By the numbers with which the helper names the looks. */
const PC_ID_TO_KEY = new Map([
  ...numbered(0, 'asshot standard neutral vivid monochrome flat portrait landscape auto'),
  ...numbered(9, 'rich-tone-portrait flat-monochrome deep-tone-monochrome'),
  ...numbered(101, 'dream morning pop sunday somber drama silence bleach melancholic pure'),
  ...numbered(111, 'denim toy sepia blue red pink charcoal graphite binary carbon'),
  ...numbered(201, 'hlg-standard hlg-flat hlg-monochrome'),
]);

const lookListRecord = defineRecord({ ids: listOf(numberField(), { dropsInvalid: true }) });

/**
 * The as-shot kelvin has to be present and above 0, or the whole record is refused and the caller
 * gets null. The two limits fall back to defaults instead.
 */
const asShotRecord = defineRecord({
  asShotKelvin: required(refine(numberField(), (kelvin) => (kelvin > 0 ? kelvin : undefined))),
  minKelvin: numberField({ default: 2500 }),
  maxKelvin: numberField({ default: 10_000 }),
  asShotColorRecurrence: nullable(numberField()),
  asShotColorSpace: refine(stringField(NIKON_OUTPUT_COLOR_SPACE), (name) =>
    name === '' || name === 'unknown' ? undefined : name,
  ),
});

/** Keys of the Picture Controls that the SDK offers for a file; none when it can't be asked. */
export async function getNikonPictureControlList(nefPath: string): Promise<string[]> {
  const { ids } = lookListRecord.normalize(await query('list-pc', nefPath));
  // A number that is not in the table is left out of the list.
  return ids.flatMap((id) => PC_ID_TO_KEY.get(id) ?? []);
}

export async function getNikonAsShotInfo(nefPath: string): Promise<NikonAsShotInfo | null> {
  return asShotRecord.parse(await query('info', nefPath)) ?? null;
}

async function query(command: 'list-pc' | 'info', nefPath: string): Promise<unknown> {
  // The path is made absolute so that it does not depend on the working folder of the helper.
  const answer = await askSdk(nefPath, { command, args: [path.resolve(nefPath)], timeoutMs: 15_000 });
  return answer.status === 'done' ? answer.data : null;
}
