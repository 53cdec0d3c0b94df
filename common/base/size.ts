/** In pixels, unless whoever holds it says otherwise. */
export interface Size {
  width: number;
  height: number;
}
