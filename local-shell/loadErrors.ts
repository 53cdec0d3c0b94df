/** The numbers of the failures that a load in this shell can meet, by the browser's names for them. */
const NUMBERS: Record<string, number> = {
  ERR_FAILED: -2,
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_TIMED_OUT: -7,
  ERR_CONNECTION_CLOSED: -100,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_UNKNOWN_URL_SCHEME: -302,
  ERR_EMPTY_RESPONSE: -324,
};

interface LoadFailure {
  readonly code: number;
  readonly description: string;
}

export function loadFailureFrom(text: string): LoadFailure {
  const description = text.replace(/^net::/, '');
  return { code: NUMBERS[description] ?? -2, description };
}
