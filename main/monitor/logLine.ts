const MAX_STRING_LENGTH = 4000;
const MAX_DEPTH = 5;

/** One line of the log: the time, the event, and its details with long texts cut. */
export function logLine(time: Date, scope: string, event: string, details: Record<string, unknown>): string {
  const record = { ts: time.toISOString(), scope, event, ...sanitizeMembers(details, []) };
  return `${JSON.stringify(record)}\n`;
}

/** `parents` are the lists and records that hold the value, so that one which holds itself comes to an end. */
function sanitizeValue(value: unknown, parents: object[]): unknown {
  if (value === undefined || value === null) return value;
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  if (typeof value !== 'object') return truncateString(String(value));
  if (parents.includes(value)) return '[circular]';
  if (parents.length >= MAX_DEPTH) return '[nested too deeply]';
  if (Array.isArray(value)) return value.map((element) => sanitizeValue(element, [...parents, value]));
  if (value instanceof Error) {
    const { name, message, stack } = value;
    return { name, message: truncateString(message), stack: stack ? truncateString(stack) : undefined };
  }
  return sanitizeMembers(value, parents);
}

function sanitizeMembers(record: object, parents: object[]): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(record).map(([name, value]) => [name, sanitizeValue(value, [...parents, record])]),
  );
}

function truncateString(text: string): string {
  if (text.length <= MAX_STRING_LENGTH) return text;
  return `${text.slice(0, MAX_STRING_LENGTH)}... (${text.length - MAX_STRING_LENGTH} more characters)`;
}
