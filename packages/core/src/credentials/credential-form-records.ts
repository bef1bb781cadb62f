import type { PermissionFields } from '../permission/permission-answer';
import type { PermissionReads } from '../permission/permission-requests';

/**
 * The values of the pane 基本 for a typed credential. `data` is empty for a saved one, because the site never returns the
 * stored values.
 */
export interface CredentialDraft {
  name: string;
  /** The kind of the credential. It cannot be changed once the credential was saved. */
  type: string;
  /** The typed values by the key of their field. */
  data: Readonly<Record<string, string>>;
  /** What was typed for other kinds, by their `type`. */
  others?: Readonly<Record<string, CredentialDraft['data']>>;
}

/** An account that was connected by signing in to another service. Its tokens are never typed. */
export interface CredentialAccount {
  kindLabel: string;
  /** The permitted services of the account. */
  services: readonly string[] | null;
  /** The address for connecting the account again. Null for people who may not do that. */
  reconnect: string | null;
  /**
   * The path of its Drive Picker, in which the person picks the files that the agent may open. Only set for the owner of
   * a Google account.
   */
  drivePicker: string | null;
}

/** The values with which the form of a saved credential opens. */
export interface CredentialFormStart {
  name: string;
  type: string;
  account?: CredentialAccount;
}

/** The request that saves a form. */
export interface CredentialBody extends PermissionFields {
  name?: string;
  type?: string;
  data?: Record<string, string>;
  /** The Brand of a connected page: the code for the style of its posts. */
  post_prompt?: string | null;
}

/** The requests of one form. The site gives all of their addresses. */
export interface CredentialFormPorts extends PermissionReads {
  isNew: boolean;
  /** Rejects if the site refuses. */
  save(body: CredentialBody): Promise<void>;
}
