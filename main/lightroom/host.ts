import type { Secret } from '../../common/services/secret.ts';

const ADOBE_IMS_BASE = 'https://ims-na1.adobelogin.com';
const LIGHTROOM_API_BASE = 'https://lr.adobe.io';

export const LIGHTROOM_SERVICE = { identityBase: ADOBE_IMS_BASE, apiBase: LIGHTROOM_API_BASE };

/** What sign-in and upload need from around them. */
export interface LightroomHost {
  /** The addresses of the identity service and of the partner API, without a slash at the end. */
  readonly identityBase: string;
  readonly apiBase: string;
  readonly tokenRecord: Secret;
  /** Has the system open addresses of this scheme with our application. Answers whether it will. */
  claimScheme(scheme: string): boolean;
  /** How the system reaches the address, such as "PROXY a:8080; DIRECT". */
  resolveProxy(address: string): Promise<string>;
  openInBrowser(address: string): Promise<void>;
  now(): number;
  wait(ms: number): Promise<void>;
}
