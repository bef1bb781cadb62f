import { onTestFinished } from 'vitest';
import { startPracticeSite, type PracticeSiteOptions } from '../../../../practice-site/src/practice-site';
import { signInOn } from './site-client';

export interface OpenSiteOptions extends PracticeSiteOptions {
  /** The person who is signed in. */
  as?: string;
}

/**
 * For a test in Node: a practice site that closes with the test, and a real HTTP client on it. A test that needs
 * the local database or the socket runs in Chromium, with `openDevice`.
 */
export async function openSite({ as = 'lin', ...options }: OpenSiteOptions = {}) {
  const site = await startPracticeSite(options);
  onTestFinished(() => site.close());
  return { site, ...(await signInOn(site, as)) };
}
