/** The first argument of Electron's events. */
interface Preventable {
  defaultPrevented: boolean;
  preventDefault(): void;
}

export function preventable(): Preventable;
export function preventable<Details extends object>(details: Details): Preventable & Details;
export function preventable(details: object = {}): Preventable {
  return Object.assign(details, {
    defaultPrevented: false,
    preventDefault(this: Preventable) {
      this.defaultPrevented = true;
    },
  });
}
