/** The value of a stored JSON text; null when there is none or it is damaged. */
export function parseJsonOrNull(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}
