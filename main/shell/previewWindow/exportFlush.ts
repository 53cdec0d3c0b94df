import type { PreviewFlushRequest } from '../../../common/shell/previewWindow.ts';

const FLUSH_LIMIT_MS = 2000;

/** Matches the preview page's answers to the requests to save an edit. Ids are never used twice. */
export class PreviewExportFlushCoordinator {
  #nextRequestId = 0;
  readonly #pending = new Map<number, { filePath: string; finish: (ok: boolean) => void }>();

  /** Resolves to the page's answer; to false when it can't be asked, takes too long or goes away. */
  request(
    filePath: string,
    send: (request: PreviewFlushRequest) => void,
    timeoutMs = FLUSH_LIMIT_MS,
  ): Promise<boolean> {
    const requestId = ++this.#nextRequestId;
    return new Promise((resolve) => {
      const finish = (ok: boolean) => {
        clearTimeout(limit);
        this.#pending.delete(requestId);
        resolve(ok);
      };
      const limit = setTimeout(finish, timeoutMs, false);
      this.#pending.set(requestId, { filePath, finish });
      try {
        send({ requestId, filePath });
      } catch (error) {
        console.warn('[preview-window] The page could not be asked to save:', error);
        finish(false);
      }
    });
  }

  /** Answers whether a request of that id and path was waiting. */
  complete(requestId: number, filePath: string, ok: boolean): boolean {
    const pending = this.#pending.get(requestId);
    if (!pending || pending.filePath !== filePath) return false;
    pending.finish(ok);
    return true;
  }

  cancelAll(): void {
    for (const { finish } of this.#pending.values()) finish(false);
  }
}
