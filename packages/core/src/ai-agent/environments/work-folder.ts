export const CLOUD_STATES = ['running', 'sleeping', 'kept', 'too_large', 'lost', 'expired'] as const;
export const CLONE_STATES = ['cloning', 'done', 'failed'] as const;

export type CloudState = (typeof CLOUD_STATES)[number];
export type CloneState = (typeof CLONE_STATES)[number];

/** One of the person's Environments: a folder that the agent works in, on a Computer or in the cloud. */
export interface WorkFolder {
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
  /** How the clone of the repository that it starts from is going. */
  clone_state: CloneState | null;
  /** The site's words on why the clone failed. */
  clone_reason: string | null;
  wsl_distribution: string | null;
}

export interface Computer {
  id: string;
  name: string;
  platform: string;
  reported_at: string | null;
}
