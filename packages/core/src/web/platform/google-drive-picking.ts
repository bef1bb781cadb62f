/*
 * Adds Google's script to the page, lets its `gapi` global load the picker module, and then reads
 * the result from `google.picker`. The promise of that run stays in `loading`, so calls after a
 * success get the same picker without another script.
 */
import type { GooglePicker } from '../../platform/google-picker';
import type { DrivePicking } from '../../platform/platform-interfaces';

const SCRIPT_URL = 'https://apis.google.com/js/api.js';

interface GoogleGlobals {
  gapi?: { load(name: 'picker', done: () => void): void };
  google?: { picker?: GooglePicker };
}

/**
 * Loads Google's file chooser into a page of the site. Simultaneous callers share one load. After a failure, the next
 * caller tries again.
 */
export function createGoogleDrivePicking(page: Window & GoogleGlobals): DrivePicking {
  let loading: Promise<GooglePicker> | null = null;

  async function loadGooglePicker(): Promise<GooglePicker> {
    await addScript(page.document);
    const { gapi } = page;
    // Without `gapi` this step is skipped, and the check below turns the absent picker into an
    // error.
    if (gapi) await new Promise<void>((done) => gapi.load('picker', done));
    const picker = page.google?.picker;
    if (!picker) throw new Error('Google Picker did not load.');
    return picker;
  }

  return {
    origin: () => page.location.origin,
    load: () =>
      (loading ??= loadGooglePicker().catch((error: unknown) => {
        loading = null;
        throw error;
      })),
  };
}

const addScript = (document: Document) =>
  new Promise<void>((done, fail) => {
    const script = document.createElement('script');
    script.async = true;
    script.src = SCRIPT_URL;
    script.addEventListener('load', () => done());
    script.addEventListener('error', () => {
      // A retry appends a new element, so the failed one would otherwise stay in the head.
      script.remove();
      fail(new Error('Google Picker did not load.'));
    });
    document.head.append(script);
  });
