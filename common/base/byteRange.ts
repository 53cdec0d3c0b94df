interface RequestedPart {
  status: number;
  start: number;
  end: number;
  /** The response headers, which name the part that is sent. */
  headers: Record<string, string>;
}

/** What to send for a Range header. A header that asks for several ranges, or makes no sense, gets the whole file. */
export function requestedPart(range: string | null, size: number): RequestedPart {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? [];
  const isBackwards = first !== '' && last !== '' && Number(first) > Number(last);
  if (first + last === '' || isBackwards) return part(200, 0, size);

  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(size, Number(last) + 1) : size;
  return start < end ? part(206, start, end, `${start}-${end - 1}/${size}`) : part(416, 0, 0, `*/${size}`);
}

function part(status: number, start: number, end: number, place?: string): RequestedPart {
  const headers = { 'accept-ranges': 'bytes', 'content-length': String(end - start) };
  return { status, start, end, headers: place ? { ...headers, 'content-range': `bytes ${place}` } : headers };
}
