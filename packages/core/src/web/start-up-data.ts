/** The settings of the live connection. */
export interface BroadcastConfig {
  key: string;
  wsHost: string;
  /** Used for plain and TLS connections alike. */
  wsPort: number;
  forceTLS: boolean;
  /** The path of the site where channels are authorized. */
  authEndpoint: string;
}

export interface StartUpUser {
  id: string;
  name: string;
  isSuperAdmin: boolean;
  avatarUrl?: string | null;
  /** True while an administrator borrows this person's login. */
  isImpersonating?: boolean;
  levelLabel?: string | null;
  levelIsPaid?: boolean;
}

export interface StartUpProject {
  id: string;
  name: string;
}

/** What the site tells about the person signed in before any screen is drawn. */
export interface StartUpData {
  currentUser: StartUpUser;
  capabilities: string[];
  projects: StartUpProject[];
  currentProjectId: string | null;
  broadcast: BroadcastConfig;
  belongsToAProject: boolean;
  emailVerified: boolean;
  phoneVerificationRequired: boolean;
  /** The names of the Feature Flags that are on for the person. */
  features: string[];
  /** The addresses under which the site serves its pictures. */
  pictureAddresses: string[];
  /** The origin of the address at which people open the site. */
  siteUrl: string | null;
  /** Whether cloud environments are offered. */
  cloudEnvironments: boolean;
}
