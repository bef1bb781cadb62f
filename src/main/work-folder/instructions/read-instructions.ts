/*
 * Answers a request for a folder's instructions by reading the named files first and then the
 * skills, each within its own limits. Both readers throw once the signal is aborted, so a
 * cancelled request gives no partial answer.
 */
import { done } from '../../signed-requests/request-answers';
import { folderKind } from '../runner/folder-kind';
import { readFolderSkills } from './folder-skills';
import { readInstructionFiles } from './instruction-files';

/** Collects the instructions that a folder has for agents. */
export const READ_INSTRUCTIONS = folderKind('read_instructions', async (input, place, signal) => {
  const files = await readInstructionFiles(input.files, input.most_characters, place, signal);
  const limits = {
    mostSkills: input.most_skills,
    mostDescriptionCharacters: input.most_description_characters,
  };
  const { skills, moreSkills } = await readFolderSkills(input.skill_folders, limits, place, signal);
  return done({ files, skills, more_skills: moreSkills });
});
