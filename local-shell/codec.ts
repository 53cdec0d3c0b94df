// How messages between the main process and a page travel: structured values as text, bytes beside it as they are.
// What would go wrong in Electron without a word is refused here: an instance of a class, which would arrive without
// its methods, and a message so large that copying it would hold up both sides.

export interface Codec {
  /** Answers the function that sends a message. Messages keep their order; those of one moment travel together. */
  createWriter(post: (piece: Uint8Array<ArrayBuffer>) => void): (message: unknown) => void;
  /** Answers the function that takes the pieces as they arrive. */
  createReader(deliver: (message: unknown) => void): (piece: Uint8Array<ArrayBuffer>) => void;
}

/**
 * Runs in the main process and, as text, in the pages: it must need nothing from outside.
 *
 * A transmission begins with the length of its text and whether the text holds marks. The text is JSON: the lengths
 * of the byte blocks that follow it, and the messages. JSON knows fewer kinds of value than may be sent, so each of
 * the others is marked: `{ $: kind, ... }`.
 */
export function createCodec(): Codec {
  /** Much travels in pieces of this size, which is faster than in one. */
  const PIECE = 2 ** 19;
  const HEAD = 8;
  const LARGEST_MESSAGE = 64 * 2 ** 20;

  interface Mark {
    readonly $: string;
    readonly value?: unknown;
    readonly block?: number;
    /** The part of its block that a view shows: from which byte, and how many elements. */
    readonly part?: readonly [offset: number, length: number];
  }
  type Fields = Record<string, unknown>;

  const mark = (kind: string, value?: unknown): Mark => ({ $: kind, value });
  const refuse = (what: string): never => {
    throw new Error(`An object could not be cloned: ${what}`);
  };

  /** Answers the value itself when JSON can carry it, so that plain data costs no copies. */
  function pack(value: unknown, blocks: Uint8Array[]): unknown {
    switch (typeof value) {
      case 'string':
      case 'boolean':
        return value;
      case 'number':
        return packNumber(value);
      case 'undefined':
        return mark('undefined');
      case 'bigint':
        return mark('bigint', String(value));
      case 'object':
        if (value === null) return null;
        if (Array.isArray(value)) return packList(value, blocks);
        return packBytes(value, blocks) ?? packKnown(value, blocks) ?? packFields(value as Fields, blocks);
      default:
        return refuse(`a ${typeof value}`);
    }
  }

  function packNumber(value: number): unknown {
    if (Object.is(value, -0)) return mark('number', '-0');
    return Number.isFinite(value) ? value : mark('number', String(value));
  }

  function packList(list: unknown[], blocks: Uint8Array[]): unknown[] {
    let packed: unknown[] | undefined;
    for (let at = 0; at < list.length; at++) {
      const item = pack(list[at], blocks);
      if (item === list[at]) continue;
      packed ??= [...list];
      packed[at] = item;
    }
    return packed ?? list;
  }

  /** As in Electron, a view brings the whole buffer behind it, once for all views of a message. */
  function packBytes(value: object, blocks: Uint8Array[]): Mark | undefined {
    if (value instanceof ArrayBuffer) return { $: 'ArrayBuffer', block: blockOf(value, blocks) };
    if (!ArrayBuffer.isView(value)) return undefined;
    const { name } = value.constructor;
    const length = 'length' in value ? Number(value.length) : value.byteLength;
    const block = blockOf(value.buffer, blocks);
    return { $: name === 'Buffer' ? 'Uint8Array' : name, block, part: [value.byteOffset, length] };
  }

  function blockOf(buffer: ArrayBufferLike, blocks: Uint8Array[]): number {
    if (!(buffer instanceof ArrayBuffer)) refuse('shared memory');
    const known = blocks.findIndex((block) => block.buffer === buffer);
    return known >= 0 ? known : blocks.push(new Uint8Array(buffer)) - 1;
  }

  function packKnown(value: object, blocks: Uint8Array[]): Mark | undefined {
    if (value instanceof Date) return mark('Date', pack(value.getTime(), blocks));
    if (value instanceof Map) return mark('Map', packList([...value], blocks));
    if (value instanceof Set) return mark('Set', packList([...value], blocks));
    if (value instanceof Error)
      return mark('Error', { name: value.name, message: value.message, stack: value.stack ?? '' });
    const prototype = Object.getPrototypeOf(value);
    const isPlain = prototype === null || Object.getPrototypeOf(prototype) === null;
    return isPlain ? undefined : refuse(`an instance of ${value.constructor.name}`);
  }

  function packFields(fields: Fields, blocks: Uint8Array[]): unknown {
    let packed: Fields | undefined;
    for (const name of Object.keys(fields)) {
      const field = pack(fields[name], blocks);
      if (field === fields[name]) continue;
      packed ??= { ...fields };
      packed[name] = field;
    }
    // JSON asks objects for a text of their own, and a field named as our marks would be taken for one.
    if ('toJSON' in fields) packed ??= { ...fields };
    return '$' in fields ? mark('fields', Object.entries(packed ?? fields)) : (packed ?? fields);
  }

  function unpack(value: unknown, blocks: readonly ArrayBuffer[]): unknown {
    if (typeof value !== 'object' || value === null) return value;
    const fields = value as Fields;
    if ('$' in fields) return unpackMark(value as Mark, blocks);
    for (const name of Object.keys(fields)) fields[name] = unpack(fields[name], blocks);
    return fields;
  }

  function unpackMark(
    { $: kind, value, block, part = [0, 0] }: Mark,
    blocks: readonly ArrayBuffer[],
  ): unknown {
    if (block !== undefined) {
      const bytes = blocks[block];
      return kind === 'ArrayBuffer' ? bytes : construct(kind, bytes, ...part);
    }
    const inner = unpack(value, blocks);
    switch (kind) {
      case 'undefined':
        return undefined;
      case 'number':
        return Number(inner);
      case 'bigint':
        return BigInt(String(inner));
      case 'fields':
        return Object.fromEntries(inner as [string, unknown][]);
      case 'Error':
        return Object.assign(new Error(), inner);
      default:
        return construct(kind, inner);
    }
  }

  const construct = (kind: string, ...content: unknown[]) =>
    Reflect.construct(Reflect.get(globalThis, kind), content);

  function createWriter(post: (piece: Uint8Array<ArrayBuffer>) => void) {
    let texts: string[] = [];
    let hasMarks = false;

    const flush = (blocks: Uint8Array[]) => {
      if (texts.length === 0) return;
      const sent = texts;
      const marked = hasMarks ? 1 : 0;
      // Emptied before any call: during one, the debugger may run a test's code, which sends another message.
      texts = [];
      hasMarks = false;
      const lengths = blocks.map(({ length }) => length);
      const text = new TextEncoder().encode(`[${JSON.stringify(lengths)},[${sent.join()}]]`);
      const head = new Uint8Array(HEAD);
      new DataView(head.buffer).setUint32(0, text.length);
      head[HEAD - 1] = marked;
      inPieces([head, text, ...blocks], post);
    };

    return (message: unknown) => {
      const blocks: Uint8Array[] = [];
      const packed = pack(message, blocks);
      const text = JSON.stringify(packed);
      const size = blocks.reduce((sum, { length }) => sum + length, text.length);
      if (size > LARGEST_MESSAGE) refuse(`${size} bytes are more than a message may have`);
      hasMarks ||= packed !== message;
      if (texts.push(text) === 1) queueMicrotask(() => flush([]));
      // Bytes may change as soon as the sender has them back.
      if (blocks.length > 0) flush(blocks);
    };
  }

  /** Copies, since bytes may wait long before they are really sent. */
  function inPieces(parts: Uint8Array[], post: (piece: Uint8Array<ArrayBuffer>) => void): void {
    let left = parts.reduce((sum, { length }) => sum + length, 0);
    let piece = new Uint8Array(Math.min(left, PIECE));
    let filled = 0;
    for (const part of parts) {
      for (let at = 0; at < part.length; ) {
        const taken = part.subarray(at, at + piece.length - filled);
        piece.set(taken, filled);
        filled += taken.length;
        at += taken.length;
        if (filled < piece.length) continue;
        post(piece);
        left -= filled;
        piece = new Uint8Array(Math.min(left, PIECE));
        filled = 0;
      }
    }
  }

  function createReader(deliver: (message: unknown) => void) {
    let hasMarks = false;
    let messages: unknown[] = [];
    let blocks: Uint8Array<ArrayBuffer>[] = [];
    /** The text, then the blocks: what the bytes to come fill, in this order. */
    let unfilled: Uint8Array[] = [];
    let filled = 0;

    const begin = (head: Uint8Array) => {
      const length = new DataView(head.buffer, head.byteOffset).getUint32(0);
      hasMarks = head[HEAD - 1] === 1;
      unfilled = [new Uint8Array(length)];
      blocks = [];
      messages = [];
    };

    const readText = (text: Uint8Array) => {
      const [lengths, sent]: [number[], unknown[]] = JSON.parse(new TextDecoder().decode(text));
      blocks = lengths.map((length) => new Uint8Array(length));
      messages = sent;
      unfilled = blocks.filter(({ length }) => length > 0);
    };

    /** Answers what is left of the piece. */
    const fill = (target: Uint8Array, piece: Uint8Array): Uint8Array => {
      const taken = piece.subarray(0, target.length - filled);
      target.set(taken, filled);
      filled += taken.length;
      if (filled === target.length) {
        filled = 0;
        unfilled.shift();
        if (messages.length === 0) readText(target);
      }
      return piece.subarray(taken.length);
    };

    const deliverAll = () => {
      const buffers = blocks.map(({ buffer }) => buffer);
      for (const message of messages) {
        try {
          deliver(hasMarks ? unpack(message, buffers) : message);
        } catch (error) {
          // Uncaught, as the failure of a listener is, but without harm to the other messages.
          queueMicrotask(() => {
            throw error;
          });
        }
      }
    };

    return (piece: Uint8Array<ArrayBuffer>) => {
      let rest: Uint8Array = piece;
      if (unfilled.length === 0) {
        begin(piece);
        rest = piece.subarray(HEAD);
      }
      for (let target = unfilled[0]; target && rest.length > 0; target = unfilled[0])
        rest = fill(target, rest);
      if (unfilled.length === 0) deliverAll();
    };
  }

  return { createWriter, createReader };
}
