export const fileNameOf = (filePath: string): string => filePath.split(/[/\\]/).at(-1) ?? filePath;
