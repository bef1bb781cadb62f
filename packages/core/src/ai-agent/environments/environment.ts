import { serverTimeMs } from '../../time/time-words';
import { knownValueOf } from '../../value/known-value-of';

export const CLOUD_STATES = ['running', 'sleeping', 'kept', 'too_large', 'lost', 'expired'] as const;
export const CLONE_STATES = ['cloning', 'done', 'failed'] as const;

export type CloudState = (typeof CLOUD_STATES)[number];
export type CloneState = (typeof CLONE_STATES)[number];

/** One of the person's Environments: a folder that the agent works in, on a Computer or in the cloud. */
export interface Environment {
  id: string;
  kind: 'local' | 'cloud';
  computer_id: string | null;
  /** The real path on its Computer. Inside a WSL distribution it is a Linux path. */
  path: string;
  name: string;
  /** What the agent may do there without asking first. */
  allow_writes: boolean;
  allow_commands: boolean;
  allow_recordings: boolean;
  cloud_state: CloudState | null;
  github_credential_id: string | null;
  /** The progress of cloning its repository. Null if it has none. */
  clone_state: CloneState | null;
  /** The site's explanation of why cloning failed. */
  clone_reason: string | null;
  wsl_distribution: string | null;
  /** Only set on a synced row. */
  updated_at?: string | null;
}

export interface Computer {
  id: string;
  name: string;
  platform: string;
  reported_at: string | null;
}

/** A Computer that has not reported for longer than this counts as offline. */
export const COMPUTER_ONLINE_MS = 150_000;

/** `thisComputerId` is null in a browser, which cannot hold Environments. */
export function isLocalEnvironmentOfThisComputer(
  environment: Pick<Environment, 'kind' | 'computer_id'>,
  thisComputerId: string | null,
): boolean {
  return (
    environment.kind === 'local' && thisComputerId !== null && environment.computer_id === thisComputerId
  );
}

export function isComputerOnline(reportedAt: string | null, nowMs: number): boolean {
  const reportedMs = serverTimeMs(reportedAt);
  return reportedMs !== null && nowMs - reportedMs <= COMPUTER_ONLINE_MS;
}

/** Rows from before there were Cloud Environments have no kind, so anything else counts as local. */
export function kindOf(stored: unknown): Environment['kind'] {
  return stored === 'cloud' ? 'cloud' : 'local';
}

export function cloudStateOf(stored: unknown): CloudState | null {
  return knownValueOf(stored, CLOUD_STATES);
}

export function cloneStateOf(stored: unknown): CloneState | null {
  return knownValueOf(stored, CLONE_STATES);
}
