import { box, button, type Child, element } from './elements.ts';

/** A dialog that rises from the bottom of the screen. Open it with `showModal`. */
export function createSheet(className: string, title: string, ...content: Child[]): HTMLDialogElement {
  const close = button({ className: 'sheet-close', ariaLabel: 'Close', onclick: () => sheet.close() }, '×');
  // The sheet takes the focus itself, so that no keyboard covers it when it opens.
  const body = element(
    'div',
    { className: 'sheet-content', tabIndex: -1, autofocus: true },
    box('sheet-head', element('h2', {}, title), close),
    ...content,
  );
  const sheet = element('dialog', { className: `sheet ${className}`, ariaLabel: title }, body);
  // Only a tap on the backdrop goes to the dialog itself.
  sheet.onclick = ({ target }) => {
    if (target === sheet) sheet.close();
  };
  document.body.append(sheet);
  return sheet;
}
