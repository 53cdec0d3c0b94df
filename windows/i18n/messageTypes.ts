/** The names that a text holds as `{{name}}`. */
export type PlaceholdersIn<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? Name | PlaceholdersIn<Rest>
  : never;

/** English texts in another language. Each has the same placeholders, in any order. */
export type Translation<English> = { readonly [Key in keyof English]: Translated<English[Key]> };

type Translated<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? `${string}{{${Name}}}${string}` & Translated<Rest>
  : string;
