import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parsedJson } from '@velmora/core/json/parsed-json';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { removeWhenFree } from '../../files/when-free';
import { writeSmallFile } from '../../files/write-small-file';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { builtInBookmarks, profileBookmarks } from './profile-bookmarks';

/** The folder in which Chrome keeps the signed-in person's bookmarks, cookies and sign-ins to websites. */
export interface ChromeProfile {
  /** Settles once every other person's folder is deleted. */
  signedInAs(personId: string): Promise<void>;
  /** Returns the person's folder, prepared for Chrome to start in. */
  folder(): Promise<string>;
  /** Closes Chrome and deletes every person's folder. The next `folder` makes a new one. */
  clear(): Promise<void>;
  /** Settles when the latest `clear` has ended. Null if none is running. */
  clearing(): Promise<void> | null;
}

export interface ChromeProfileParts {
  readonly root: string;
  closeChrome(): Promise<void>;
  readonly siteAddress: string;
  now(): number;
  newGuid(): string;
}

/** Allows neither dots nor separators, so that a person's folder always lies directly in the root. */
const PERSON_ID = /^[a-z\d][\w-]{0,63}$/i;

export function createChromeProfile(parts: ChromeProfileParts): ChromeProfile {
  const { root, closeChrome, siteAddress, now, newGuid } = parts;
  const inTurn = createOneAfterAnother();
  let currentPerson: string | null = null;
  let clearing: Promise<void> | null = null;

  // Chrome's helper processes may still write or hold a file for a moment after it has exited.
  const deleteFolderOf = (person: string) =>
    rm(join(root, person), { recursive: true, force: true, maxRetries: 8 });

  /**
   * Marks the folder, so that the next start deletes it if the program ends before that is done. No person's folder
   * has a dot in its name.
   */
  const markOf = (person: string) => join(root, `${person}.clear`);

  async function erase(persons: readonly string[]): Promise<void> {
    await closeChrome();
    for (const person of persons) {
      await deleteFolderOf(person);
      await removeWhenFree(markOf(person));
    }
  }

  async function prepare(folder: string): Promise<void> {
    const bookmarks = join(folder, 'Default', 'Bookmarks');
    const preferences = join(folder, 'Default', 'Preferences');
    await mkdir(join(folder, 'Default'), { recursive: true, mode: 0o700 });
    if (!existsSync(bookmarks)) {
      await writeSmallFile(bookmarks, profileBookmarks(builtInBookmarks(siteAddress), now(), newGuid));
    }
    if (existsSync(preferences)) await showTheBookmarksBar(preferences);
    else await writeSmallFile(preferences, JSON.stringify(profilePreferences()));
  }

  /** The people whose folders exist. */
  async function persons(): Promise<string[]> {
    const entries = await readdir(root, { withFileTypes: true }).catch(() => []);
    return entries
      .filter((entry) => entry.isDirectory() && PERSON_ID.test(entry.name))
      .map(({ name }) => name);
  }

  return {
    async signedInAs(personId) {
      if (!PERSON_ID.test(personId)) throw new Error('A Browser Profile is named by a person id.');
      currentPerson = personId;
      await inTurn(async () => {
        if (existsSync(markOf(personId))) await erase([personId]);
        const others = (await persons()).filter((person) => person !== personId);
        if (others.length === 0) return;
        await erase(others);
      });
    },

    folder() {
      const person = currentPerson;
      return inTurn(async () => {
        if (person === null) {
          throw new Error('The Built-in Browser has no Browser Profile before a person signs in.');
        }
        const folder = join(root, person);
        if (existsSync(markOf(person))) await erase([person]);
        await prepare(folder);
        return folder;
      });
    },

    clear() {
      const cleared = inTurn(async () => {
        // Every person's folder is deleted, because after an interrupted sign-out, the next start does not know whose
        // it was.
        const held = await persons();
        // If a mark cannot be written because the disk is full, the folder is still deleted.
        for (const person of held) await writeFile(markOf(person), '').catch(() => {});
        await erase(held);
      }).finally(() => {
        if (clearing === cleared) clearing = null;
      });
      clearing = cleared;
      return cleared;
    },
    clearing: () => clearing,
  };
}

/** The settings that a new profile starts with. */
export const profilePreferences = () => ({ bookmark_bar: { show_on_all_tabs: true } });

/** Shows the bookmarks bar and keeps every other setting. A file that Chrome cannot have written is left as it is. */
export async function showTheBookmarksBar(preferencesPath: string): Promise<void> {
  const settings = parsedJson(await readFile(preferencesPath, 'utf8').catch(() => ''));
  if (!isPlainRecord(settings)) return;
  const bar = isPlainRecord(settings.bookmark_bar) ? settings.bookmark_bar : {};
  if (bar.show_on_all_tabs === true) return;
  const changed = { ...settings, bookmark_bar: { ...bar, show_on_all_tabs: true } };
  await writeSmallFile(preferencesPath, JSON.stringify(changed));
}
