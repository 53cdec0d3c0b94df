/** The style that gives a menu or tooltip the colour scheme of the element that it belongs to. */
export const colorSchemeStyle = (element: Element | null) =>
  element ? { colorScheme: getComputedStyle(element).colorScheme } : undefined;
