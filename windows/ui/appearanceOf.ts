/** What opens elsewhere in the page but belongs to an element is dark or light as that element is. */
export const appearanceOf = (element: Element | null) =>
  element ? { colorScheme: getComputedStyle(element).colorScheme } : undefined;
