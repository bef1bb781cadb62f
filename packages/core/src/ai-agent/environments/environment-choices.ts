import { noneWords } from '../../async/read';
import { compareNames } from '../../text/compare-names';
import { type Computer, isLocalEnvironmentOfThisComputer, type WorkFolder } from './work-folder';

export const THIS_COMPUTER_WORDS = '這台電腦';
export const CLOUD_PLACE_WORDS = '雲端';
/** The site uses the same name for a computer that the person has removed. */
export const GONE_COMPUTER_WORDS = '原本的電腦';
/** `nextStep` tells what the person can do about it. */
export const noEnvironmentWords = (nextStep: string) => noneWords(`還沒有環境。${nextStep}`);
export const MAKE_ON_THE_DESKTOP_WORDS = '請在桌面版建立本機環境。';

export interface EnvironmentChoice {
  /** The Environment's id. */
  value: string;
  label: string;
  /** The computer that holds it, or the cloud. */
  detail: string;
}

export function environmentChoicesOf(
  folders: readonly WorkFolder[],
  computers: readonly Computer[],
  thisComputerId: string | null,
): EnvironmentChoice[] {
  return folders
    .toSorted((one, other) => compareNames(one.name, other.name))
    .map((folder) => ({
      value: folder.id,
      label: folder.name,
      detail: environmentPlaceOf(folder, computers, thisComputerId),
    }));
}

/** The name of the computer that holds an Environment, or of the cloud. */
export function environmentPlaceOf(
  folder: Pick<WorkFolder, 'kind' | 'computer_id'> & { wsl_distribution?: string | null },
  computers: readonly Computer[],
  thisComputerId: string | null,
): string {
  if (folder.kind === 'cloud') return CLOUD_PLACE_WORDS;
  const computer = isLocalEnvironmentOfThisComputer(folder, thisComputerId)
    ? THIS_COMPUTER_WORDS
    : (computers.find(({ id }) => id === folder.computer_id)?.name ?? GONE_COMPUTER_WORDS);
  return folder.wsl_distribution ? wslPlaceWordsOf(computer, folder.wsl_distribution) : computer;
}

export function wslPlaceWordsOf(computer: string, distribution: string): string {
  return `${computer}（WSL：${distribution}）`;
}
