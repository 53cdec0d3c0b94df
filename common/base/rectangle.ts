/** Left, top, width and height; whoever holds it says in which unit. */
export interface Rectangle {
  x: number;
  y: number;
  w: number;
  h: number;
}
