/** The names that a text holds as `{{name}}`. */
export type PlacesIn<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? Name | PlacesIn<Rest>
  : never;

/** English texts in another language. Each holds the same places, in any order. */
export type Translation<English> = { readonly [Key in keyof English]: Translated<English[Key]> };

type Translated<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? `${string}{{${Name}}}${string}` & Translated<Rest>
  : string;
