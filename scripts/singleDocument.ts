/*
 * Takes the only HTML, script and style file out of the finished bundle and emits one `index.html`
 * that holds all three. The policy names the script and the style by their hashes, so both texts
 * must be final before the policy is made.
 */
import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';

/** Puts a page's script and styles into its document, with a content policy that lets nothing else run. */
export function singleDocument(): Plugin {
  return {
    name: 'single-document',
    enforce: 'post',
    generateBundle(_options, bundle) {
      const take = (extension: string) => {
        const [file, ...others] = Object.values(bundle).filter(({ fileName }) =>
          fileName.endsWith(extension),
        );
        if (!file || others.length > 0) throw new Error(`The page must have exactly one ${extension} file`);
        // What is taken leaves the bundle, so it is not written beside the document.
        delete bundle[file.fileName];
        return file.type === 'chunk' ? file.code : Buffer.from(file.source).toString();
      };
      // An HTML parser ends the script at `</script`, even inside a string. In a JavaScript
      // string, `<\/script` means the same.
      const source = inlined(take('.html'), take('.js').replaceAll('</script', '<\\/script'), take('.css'));
      this.emitFile({ type: 'asset', fileName: 'index.html', source });
    },
  };
}

function inlined(html: string, script: string, style: string): string {
  const policy = [
    "default-src 'none'",
    `script-src ${hashOf(script)}`,
    `style-src ${hashOf(style)}`,
    "img-src 'self' blob:",
    "connect-src 'self'",
    "manifest-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
  const elements = [
    `<meta http-equiv="content-security-policy" content="${policy}" />`,
    `<style>${style}</style>`,
    `<script type="module">${script}</script>`,
  ];
  // Replaced by a function, since "$" has a meaning in a replacement text.
  return html
    .replace(/<link rel="stylesheet"[^>]*>/, '')
    .replace(/<script type="module"[^>]*><\/script>/, () => elements.join('\n'));
}

/**
 * The quotes belong to the policy's syntax.
 */
const hashOf = (text: string) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`;
