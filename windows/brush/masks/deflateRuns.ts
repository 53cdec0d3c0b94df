/**
 * Converts between runs of bytes and a zlib stream (RFC 1950 and 1951). The browser's own compression would go through
 * each of a mask's 45 million bytes, and can't be waited for while a window closes.
 */
import { range } from 'es-toolkit';

export interface Run {
  readonly value: number;
  length: number;
}

const ZLIB_HEADER = 0x0178;
export const END_OF_BLOCK = 256;
const LONGEST_COPY_SYMBOL = 285;
const LONGEST_COPY = 258;
const SHORTEST_COPY = 3;
const ADLER_MODULUS = 65_521;
/**
 * The code of the longest copy has 1 bit. Of the other symbols, so many have 9 bits and the rest 10: no code is unused.
 */
const SHORT_CODES = 227;

/** One code for all streams, in which the longest copy takes a single bit: nearly all of a mask is empty. */
function codeOf(symbol: number): [code: number, bits: number] {
  if (symbol === LONGEST_COPY_SYMBOL) return [0, 1];
  return symbol < SHORT_CODES ? [256 + symbol, 9] : [512 + SHORT_CODES + symbol, 10];
}

function readSymbol({ bit }: BitReader): number {
  if (bit() === 0) return LONGEST_COPY_SYMBOL;
  let code = 1;
  while (code < 256) code = 2 * code + bit();
  return code < 256 + SHORT_CODES ? code - 256 : 2 * code + bit() - 512 - SHORT_CODES;
}

/** The order in which a block lists how long the codes for its code lengths are. */
export const CODE_LENGTH_ORDER = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];
/** Our streams have no code of the length that comes last. */
const LISTED_LENGTHS = CODE_LENGTH_ORDER.slice(0, -1);
/** The lengths of the codes in our streams. Each is written in two bits, as its place in this list. */
const CODE_LENGTHS = [0, 1, 9, 10];

export function deflateRuns(runs: readonly Run[]): Uint8Array {
  const out = startedStream();
  for (const run of runs) writeRun(out, run);
  out.code(...codeOf(END_OF_BLOCK));
  return Uint8Array.from([...out.bytes, ...bigEndian(adler32Of(runs))]);
}

/** Lengthens the last run if it has this value, and otherwise begins a new one. */
export function addRun(runs: Run[], value: number, length: number): void {
  const last = runs.at(-1);
  if (last?.value === value) last.length += length;
  else if (length > 0) runs.push({ value, length });
}

/** Reads a stream that `deflateRuns` has written. It checks nothing: any other stream gives meaningless runs. */
export function inflateRuns(stream: Uint8Array): Run[] {
  const input = bitReader(stream, startedStream().count());
  const runs: Run[] = [];
  while (!input.isAtEnd()) {
    const symbol = readSymbol(input);
    if (symbol === END_OF_BLOCK) break;
    if (symbol < END_OF_BLOCK) addRun(runs, symbol, 1);
    else {
      addRun(runs, runs.at(-1)?.value ?? 0, readCopyLength(input, symbol));
      input.bit();
    }
  }
  return runs;
}

export const bigEndian = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);

type BitWriter = ReturnType<typeof bitWriter>;

function bitWriter() {
  const bytes: number[] = [];
  let count = 0;
  const put = (bit: number) => {
    bytes[count >> 3] = (bytes[count >> 3] ?? 0) | (bit << (count & 7));
    count++;
  };
  return {
    bytes,
    count: () => count,
    /** Lowest bit first. */
    number(value: number, bits: number) {
      for (let bit = 0; bit < bits; bit++) put((value >> bit) & 1);
    },
    /** Highest bit first. */
    code(code: number, bits: number) {
      for (let bit = bits - 1; bit >= 0; bit--) put((code >> bit) & 1);
    },
  };
}

export type BitReader = ReturnType<typeof bitReader>;

export function bitReader(bytes: Uint8Array, start: number) {
  let count = start;
  const bit = () => ((bytes[count >> 3] ?? 0) >> (count++ & 7)) & 1;
  return {
    isAtEnd: () => count >= bytes.length * 8,
    bit,
    /** Lowest bit first. */
    number(bits: number) {
      let value = 0;
      for (let place = 0; place < bits; place++) value |= bit() << place;
      return value;
    },
    skipToByte() {
      count = Math.ceil(count / 8) * 8;
    },
  };
}

/** The head of a stream and of its one block, which has codes of its own: for all 286 symbols, and for one distance. */
function startedStream(): BitWriter {
  const out = bitWriter();
  out.number(ZLIB_HEADER, 16);
  const symbols = range(LONGEST_COPY_SYMBOL + 1);
  out.number(0b101, 3);
  out.number(symbols.length - 257, 5);
  out.number(0, 5);
  out.number(LISTED_LENGTHS.length - 4, 4);
  for (const length of LISTED_LENGTHS) out.number(CODE_LENGTHS.includes(length) ? 2 : 0, 3);
  for (const length of [...symbols.map((symbol) => codeOf(symbol)[1]), 1])
    out.code(CODE_LENGTHS.indexOf(length), 2);
  return out;
}

/** Writes the value once, and then copies of the byte before. */
function writeRun(out: BitWriter, { value, length }: Run): void {
  out.code(...codeOf(value));
  let left = length - 1;
  for (; left >= SHORTEST_COPY; left -= Math.min(left, LONGEST_COPY)) {
    writeCopyLength(out, left);
    out.code(0, 1);
  }
  for (; left > 0; left--) out.code(...codeOf(value));
}

function writeCopyLength(out: BitWriter, length: number): void {
  if (length >= LONGEST_COPY) {
    out.code(...codeOf(LONGEST_COPY_SYMBOL));
    return;
  }
  const beyond = length - SHORTEST_COPY;
  const extraBits = Math.max(0, 29 - Math.clz32(beyond));
  out.code(...codeOf(END_OF_BLOCK + 1 + 4 * extraBits + (beyond >> extraBits)));
  out.number(beyond, extraBits);
}

export function readCopyLength(input: BitReader, symbol: number): number {
  if (symbol === LONGEST_COPY_SYMBOL) return LONGEST_COPY;
  const place = symbol - END_OF_BLOCK - 1;
  const extraBits = Math.max(0, (place >> 2) - 1);
  return SHORTEST_COPY + ((place - 4 * extraBits) << extraBits) + input.number(extraBits);
}

/** Exact for runs of zeros of any length, and for others of up to eight million bytes. */
function adler32Of(runs: readonly Run[]): number {
  let [sum, sumOfSums] = [1, 0];
  for (const { value, length } of runs) {
    sumOfSums = (sumOfSums + sum * length + (value * length * (length + 1)) / 2) % ADLER_MODULUS;
    sum = (sum + value * length) % ADLER_MODULUS;
  }
  return sumOfSums * 65_536 + sum;
}
