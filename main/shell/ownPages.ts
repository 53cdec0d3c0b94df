import { PAGE_SCHEME } from './identity.ts';

/** Where our pages are, and which addresses are ours: only their pages may talk to the main process. */
interface OwnPages {
  addressOf(page: string): string;
  has(address: string): boolean;
}

/** Our pages come from our own scheme, in development from a page server when there is one. */
export function ownPages(developmentServer?: string): OwnPages {
  const base = developmentServer ? new URL('/', developmentServer).href : `${PAGE_SCHEME}://app/`;
  return {
    addressOf: (page) => base + page,
    has: (address) => address.startsWith(base),
  };
}

/** Links may come from outside: files, shares and other programs are never opened by one. */
export const isWebLink = (address: string) => /^https?:\/\//i.test(address);
