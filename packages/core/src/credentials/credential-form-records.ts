import type { PermissionFields } from '../permission/permission-answer';
import type { PermissionReads } from '../permission/permission-requests';

/** The 基本 pane of a typed credential. A saved one starts without `data`: the site never returns what it keeps. */
export interface CredentialDraft {
  name: string;
  /** The value of its kind. It is fixed once the credential was saved. */
  type: string;
  /** What was typed, by the key of its box. */
  data: Readonly<Record<string, string>>;
}

/** An account that was connected by signing in to another service. Its tokens are never typed. */
export interface CredentialAccount {
  kindLabel: string;
  /** What it reaches. */
  services: readonly string[] | null;
  /** Where it is connected again. Null for a person who may not. */
  reconnect: string | null;
  /** The path of its Drive Picker. Only the owner of a Google account gets one. */
  drivePicker: string | null;
}

/** What the form of a saved credential opens on. */
export interface CredentialFormStart {
  name: string;
  type: string;
  account?: CredentialAccount;
}

/** What a form saves in one request. */
export interface CredentialBody extends PermissionFields {
  name?: string;
  type?: string;
  data?: Record<string, string>;
  /** The Brand of a connected page. */
  post_prompt?: string | null;
}

/** Where one form reads and saves. Every address comes from the site. */
export interface CredentialFormPorts extends PermissionReads {
  isNew: boolean;
  /** Rejects when the site refuses. */
  save(body: CredentialBody): Promise<void>;
}
