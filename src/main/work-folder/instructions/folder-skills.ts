import { readdir } from 'node:fs/promises';
import { cutAt } from '../files/cut-at';
import { folderInside } from '../places/folder-inside';
import type { FolderPlace } from '../places/folder-place';
import { skillFrontmatterOf } from './skill-frontmatter';
import { textAt } from './text-at';

/**
 * Only the front matter at the beginning is read, because reading a hundred long files would block the main process.
 */
const FRONT_MATTER_BYTES = 64 * 1024;
/** The maximum length of a folder's name. */
const MOST_NAME_CHARACTERS = 255;

export interface FolderSkill {
  readonly name: string;
  readonly description: string;
  /** The folder that holds the skill's `SKILL.md`. */
  readonly path: string;
}

/**
 * Lists the folders directly inside a skill folder that have a `SKILL.md`. If several lead to the same real file,
 * only one is listed.
 */
export async function readFolderSkills(
  skillFolders: readonly string[],
  { mostSkills, mostDescriptionCharacters }: { mostSkills: number; mostDescriptionCharacters: number },
  place: FolderPlace,
  signal: AbortSignal,
): Promise<{ skills: FolderSkill[]; moreSkills: boolean }> {
  const skills: FolderSkill[] = [];
  const realPaths = new Set<string>();
  for (const skillFolder of skillFolders) {
    signal.throwIfAborted();
    for (const folderName of await folderNamesIn(place, skillFolder)) {
      signal.throwIfAborted();
      const path = `${skillFolder}/${folderName}`;
      const file = await textAt(place, `${path}/SKILL.md`, { headBytes: FRONT_MATTER_BYTES });
      if (!file || realPaths.has(file.path)) continue;
      if (skills.length >= mostSkills) return { skills, moreSkills: true };
      realPaths.add(file.path);

      const { name, description = '' } = skillFrontmatterOf(file.text);
      skills.push({
        name: cutAt(name || folderName, MOST_NAME_CHARACTERS),
        description: cutAt(description, mostDescriptionCharacters),
        path,
      });
    }
  }
  return { skills, moreSkills: false };
}

async function folderNamesIn(place: FolderPlace, relative: string): Promise<string[]> {
  const folder = await folderInside(place, relative);
  if (!folder.ok) return [];
  const entries = await readdir(place.fileSystemPath(folder.path), { withFileTypes: true }).catch(() => []);
  return entries
    .filter((entry) => entry.isDirectory() || entry.isSymbolicLink())
    .map((entry) => entry.name)
    .sort();
}
