/**
 * Records that are stored or sent. Each field is declared once, with its type, default and limits; the record's type, its
 * defaults and its normaliser follow from that.
 */
import { clamp, isPlainObject, mapValues } from 'es-toolkit';

export interface Field<Value> {
  /** Shared by all who read it: never change it. */
  readonly default: Value;
  /** What the field makes of a value from outside; undefined when it can't be used. */
  readonly parse: (value: unknown) => Value | undefined;
  readonly isRequired?: boolean;
}

/** The type that a field or a record describes. */
export type Infer<Described extends Field<unknown>> = Described['default'];

type Fields = Record<string, Field<unknown>>;
type Values<Table extends Fields> = { -readonly [Key in keyof Table]: Infer<Table[Key]> };

/** A record is a field too, so it can be nested, listed or made nullable. */
interface RecordField<Table extends Fields> extends Field<Values<Table>> {
  readonly fields: Table;
  /** In the order of declaration, which is also that of the keys of every result. */
  readonly keys: readonly (keyof Table & string)[];
  /** The usable fields of any value. The others are left out, so that what lies beneath the patch stays. */
  readonly parsePatch: (value: unknown) => Partial<Values<Table>>;
  /** A whole, new record from any value: what can't be used takes its default. */
  readonly normalize: (value: unknown) => Values<Table>;
}

export function defineRecord<Table extends Fields>(fields: Table): RecordField<Table> {
  const entries = Object.entries(fields);
  // The compiler can't follow a table through a loop over its entries, hence the two casts.
  const defaults = Object.freeze(mapValues(fields, (field) => field.default)) as Values<Table>;

  function parsePatch(value: unknown) {
    const patch: Record<string, unknown> = {};
    if (isPlainObject(value)) {
      for (const [key, field] of entries) {
        const parsed = value[key] === undefined ? undefined : field.parse(value[key]);
        if (parsed !== undefined) patch[key] = parsed;
      }
    }
    return patch as Partial<Values<Table>>;
  }

  function parse(value: unknown): Values<Table> | undefined {
    if (!isPlainObject(value)) return undefined;
    const patch = parsePatch(value);
    const isIncomplete = entries.some(([key, field]) => field.isRequired && !(key in patch));
    return isIncomplete ? undefined : { ...defaults, ...patch };
  }

  return {
    fields,
    keys: Object.keys(fields),
    default: defaults,
    parse,
    parsePatch,
    normalize: (value) => parse(value) ?? { ...defaults },
  };
}

export function booleanField(defaultValue = false): Field<boolean> {
  return { default: defaultValue, parse: (value) => (typeof value === 'boolean' ? value : undefined) };
}

export function stringField(defaultValue = ''): Field<string> {
  return { default: defaultValue, parse: (value) => (typeof value === 'string' ? value : undefined) };
}

interface EnumField<Choice> extends Field<Choice> {
  readonly choices: readonly Choice[];
}

/** One of the choices; by default the first. */
export function enumField<const Choice extends string | number>(
  choices: readonly [Choice, ...Choice[]],
  defaultValue: NoInfer<Choice> = choices[0],
): EnumField<Choice> {
  return { choices, default: defaultValue, parse: (value) => choices.find((choice) => choice === value) };
}

/** A slider takes its range and step from here. */
export interface NumberField extends Field<number> {
  readonly min: number;
  readonly max: number;
  readonly step: number | undefined;
}

interface NumberOptions {
  default?: number;
  min?: number;
  max?: number;
  step?: number;
  /** The limits are for controls only: any finite number is read as it is. */
  readsAsStored?: boolean;
}

/** A finite number, rounded to a multiple of the step (halves up) where there is one, then clamped. */
export function numberField(options: NumberOptions = {}): NumberField {
  const { min = -Infinity, max = Infinity, step, readsAsStored } = options;
  return {
    default: options.default ?? 0,
    min,
    max,
    step,
    parse(value) {
      if (typeof value !== 'number' || !Number.isFinite(value)) return undefined;
      if (readsAsStored) return value;
      return clamp(step === undefined ? value : Math.round(value / step) * step, min, max);
    },
  };
}

/** Null, which is also its default, or what the field takes. */
export function nullable<Value>(field: Field<Value>): Field<Value | null> {
  return { default: null, parse: (value) => (value === null ? null : field.parse(value)) };
}

/** Empty by default. One unusable item makes the whole list unusable, unless such items are dropped. */
export function listOf<Item>(item: Field<Item>, { dropsInvalid = false } = {}): Field<readonly Item[]> {
  return {
    default: Object.freeze([]),
    parse(value) {
      if (!Array.isArray(value)) return undefined;
      const items = value.map((each) => item.parse(each)).filter((each) => each !== undefined);
      return dropsInvalid || items.length === value.length ? items : undefined;
    },
  };
}

/** Without a usable value for this field, its whole record is unusable. */
export function required<Described extends Field<unknown>>(field: Described): Described {
  return { ...field, isRequired: true };
}

/** Adds a rule of its own to a field. The rule changes what the field has taken, or refuses it with undefined. */
export function refine<Value>(
  field: Field<Value>,
  rule: (value: Value) => NoInfer<Value> | undefined,
): Field<Value> {
  return {
    ...field,
    parse(value) {
      const parsed = field.parse(value);
      return parsed === undefined ? undefined : rule(parsed);
    },
  };
}
