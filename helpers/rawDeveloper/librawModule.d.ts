// The package declares only its wrapper for browsers; we use the WebAssembly module beneath it.
declare module 'libraw-wasm/dist/libraw.js' {
  import type { ColorData, LibRawSettings, Metadata, RawImageData, RawSensorData } from 'libraw-wasm';

  export interface Settings extends Omit<LibRawSettings, 'gamm'> {
    /** Fewer than six numbers are ignored. */
    gamm?: [number, number, number, number, number, number];
  }

  export interface FullMetadata extends Metadata {
    color_data: ColorData;
    filters: number;
  }

  /** Its methods throw the address of a C++ exception, after which it can't be used. */
  export interface LibRaw {
    open(file: Uint8Array, settings: Settings): void;
    metadata(isFull: true): FullMetadata;
    /** A copy of its picture. */
    imageData(): (RawImageData & { data: ArrayBufferView<ArrayBuffer> }) | undefined;
    rawImageData(): RawSensorData | undefined;
    /** Frees its memory for the next. */
    delete(): void;
  }

  export default function load(options: {
    wasmBinary: Uint8Array;
    printErr(line: string): void;
  }): Promise<{ LibRaw: new () => LibRaw }>;
}
