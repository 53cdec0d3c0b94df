/** The build puts the text of a script in the place of its import. */
declare module '*.py?raw' {
  const text: string;
  export default text;
}
