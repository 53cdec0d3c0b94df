/**
 * Reads any zlib stream (RFC 1950 and 1951) through one small buffer. The browser's own decompression makes a new
 * buffer for each piece, and hundreds of megabytes of them pile up before they are collected.
 */
import { range } from 'es-toolkit';
import { type BitReader, bitReader, CODE_LENGTH_ORDER, END_OF_BLOCK, readCopyLength } from './deflateRuns.ts';

const ZLIB_HEADER_BITS = 16;
/** How far back a copy may reach. */
const WINDOW_BYTES = 32_768;
/** A piece is handed on once it is this long. What is added at once, a copy or a stored block, is shorter. */
const PIECE_BYTES = 262_144;
const LONGEST_CODE = 15;

/** Each piece is overwritten by the next. Throws for what can't be decoded; the checksum is not read. */
export function* inflate(stream: Uint8Array): Generator<Uint8Array> {
  const input = bitReader(stream, ZLIB_HEADER_BITS);
  const out: Output = { bytes: new Uint8Array(WINDOW_BYTES + 2 * PIECE_BYTES), end: WINDOW_BYTES };
  for (let isLast = false; !isLast; ) {
    isLast = input.bit() === 1;
    const readMore = startBlock(input, out);
    for (let hasMore = true; hasMore; ) {
      hasMore = readMore();
      if (input.isAtEnd()) throw new Error('The compressed data is cut off');
      if (out.end < WINDOW_BYTES + PIECE_BYTES) continue;
      yield out.bytes.subarray(WINDOW_BYTES, out.end);
      out.bytes.copyWithin(0, out.end - WINDOW_BYTES, out.end);
      out.end = WINDOW_BYTES;
    }
  }
  yield out.bytes.subarray(WINDOW_BYTES, out.end);
}

interface Output {
  bytes: Uint8Array;
  end: number;
}

/** Returns what adds the block's next bytes to the output, and answers whether the block goes on. */
function startBlock(input: BitReader, out: Output): () => boolean {
  const kind = input.number(2);
  if (kind === 0) return () => readStoredBlock(input, out);
  if (kind === 3) throw new Error('The compressed data has an unknown kind of block');
  const [symbols, distances] = kind === 1 ? FIXED_CODE_LENGTHS : readCodeLengths(input);
  const [readSymbol, readDistance] = [symbolReader(input, symbols), symbolReader(input, distances)];
  return () => {
    const symbol = readSymbol();
    if (symbol < END_OF_BLOCK) out.bytes[out.end++] = symbol;
    else if (symbol > END_OF_BLOCK)
      copy(out, readCopyLength(input, symbol), distanceOf(input, readDistance()));
    return symbol !== END_OF_BLOCK;
  };
}

function readStoredBlock(input: BitReader, out: Output): false {
  input.skipToByte();
  const length = input.number(16);
  input.number(16);
  for (let count = 0; count < length; count++) out.bytes[out.end++] = input.number(8);
  return false;
}

function distanceOf(input: BitReader, symbol: number): number {
  const extraBits = Math.max(0, (symbol >> 1) - 1);
  return ((symbol - 2 * extraBits) << extraBits) + input.number(extraBits) + 1;
}

/** A copy may be longer than its distance, and then repeats itself. */
function copy(out: Output, length: number, distance: number): void {
  const [from, end] = [out.end - distance, out.end + length];
  if (distance === 1) out.bytes.fill(out.bytes[from] ?? 0, out.end, end);
  else
    for (let at = out.end; at < end; at += at - from)
      out.bytes.copyWithin(at, from, from + Math.min(at - from, end - at));
  out.end = end;
}

const repeated = (value: number, count: number) => Array<number>(count).fill(value);

type CodeLengths = [symbols: number[], distances: number[]];

const FIXED_CODE_LENGTHS: CodeLengths = [
  [...repeated(8, 144), ...repeated(9, 112), ...repeated(7, 24), ...repeated(8, 8)],
  repeated(5, 30),
];

function readCodeLengths(input: BitReader): CodeLengths {
  const [symbolCount, distanceCount] = [input.number(5) + 257, input.number(5) + 1];
  const listed = range(input.number(4) + 4).map(() => input.number(3));
  const readLength = symbolReader(
    input,
    CODE_LENGTH_ORDER.map((_, symbol) => listed[CODE_LENGTH_ORDER.indexOf(symbol)] ?? 0),
  );
  const lengths: number[] = [];
  while (lengths.length < symbolCount + distanceCount) {
    const length = readLength();
    if (length < 16) lengths.push(length);
    else if (length === 16) lengths.push(...repeated(lengths.at(-1) ?? 0, 3 + input.number(2)));
    else lengths.push(...repeated(0, length === 17 ? 3 + input.number(3) : 11 + input.number(7)));
  }
  return [lengths.slice(0, symbolCount), lengths.slice(symbolCount)];
}

/** The codes of one length are numbered in the order of their symbols, and follow those of the length before. */
function symbolReader(input: BitReader, lengths: readonly number[]): () => number {
  const symbolsByLength = range(1, LONGEST_CODE + 1).map((length) =>
    range(lengths.length).filter((symbol) => lengths[symbol] === length),
  );
  return () => {
    let place = 0;
    for (const symbols of symbolsByLength) {
      place = 2 * place + input.bit();
      const symbol = symbols[place];
      if (symbol !== undefined) return symbol;
      place -= symbols.length;
    }
    throw new Error('The compressed data has an unknown code');
  };
}
