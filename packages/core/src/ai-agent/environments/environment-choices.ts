import { noneWords } from '../../async/read';
import { compareNames } from '../../text/compare-names';
import { type Computer, isLocalEnvironmentOfThisComputer, type Environment } from './environment';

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
  environments: readonly Environment[],
  computers: readonly Computer[],
  thisComputerId: string | null,
): EnvironmentChoice[] {
  return environments
    .toSorted((one, other) => compareNames(one.name, other.name))
    .map((environment) => ({
      value: environment.id,
      label: environment.name,
      detail: environmentPlaceOf(environment, computers, thisComputerId),
    }));
}

/** The name of the computer that holds an Environment, or of the cloud. */
export function environmentPlaceOf(
  environment: Pick<Environment, 'kind' | 'computer_id'> & { wsl_distribution?: string | null },
  computers: readonly Computer[],
  thisComputerId: string | null,
): string {
  if (environment.kind === 'cloud') return CLOUD_PLACE_WORDS;
  const computer = isLocalEnvironmentOfThisComputer(environment, thisComputerId)
    ? THIS_COMPUTER_WORDS
    : (computers.find(({ id }) => id === environment.computer_id)?.name ?? GONE_COMPUTER_WORDS);
  return environment.wsl_distribution ? wslPlaceWordsOf(computer, environment.wsl_distribution) : computer;
}

export function wslPlaceWordsOf(computer: string, distribution: string): string {
  return `${computer}（WSL：${distribution}）`;
}
