import type { Clipboard } from 'electron';

type Content = string | Blob;

/** One thing in the forms that it can be pasted as, by their MIME types. */
export class ClipboardItem {
  readonly #forms: Record<string, Content | Promise<Content>>;

  constructor(forms: Record<string, Content | Promise<Content>>) {
    this.#forms = forms;
  }

  get types(): string[] {
    return Object.keys(this.#forms);
  }

  async getType(type: string): Promise<Blob> {
    const content = await this.#forms[type];
    if (content === undefined) throw new Error(`The clipboard item has no "${type}"`);
    return typeof content === 'string' ? new Blob([content], { type }) : content;
  }
}

/** The clipboard is the application's own: it gets nothing from other programs, and they get nothing from it. */
let items: ClipboardItem[] = [];

export const clipboard = {
  clear() {
    items = [];
  },
  read: async () => items,
  async write(given: ClipboardItem[]) {
    items = given;
  },
  async readText() {
    const item = items.find(({ types }) => types.includes('text/plain'));
    return item ? (await item.getType('text/plain')).text() : '';
  },
  async writeText(text: string) {
    items = [new ClipboardItem({ 'text/plain': text })];
  },
  has: async (type: string) => items.some(({ types }) => types.includes(type)),
} satisfies Pick<Clipboard, 'clear' | 'readText' | 'writeText' | 'has'> & Record<'read' | 'write', unknown>;
