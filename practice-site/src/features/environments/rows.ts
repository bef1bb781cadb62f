import type { conversationSandboxEndpoint } from '@velmora/core/ai-agent/environments/conversation-sandbox-endpoint';
import type { SyncedRow } from '../../kit/feature';
import type { ReplyOf } from '../../kit/serve';

declare module '../../kit/feature' {
  interface SiteRows {
    environmentSettings: EnvironmentSettingsRow;
    conversationSandboxes: ConversationSandboxRow;
  }
}

export type EnvironmentRow = SyncedRow<'work_folders'>;

/** What the site keeps of an Environment and does not sync. Its id is that of the `work_folders` row. */
export interface EnvironmentSettingsRow {
  id: string;
  isDefault?: boolean;
  /** "owner/name" of the repository that it starts from. */
  repository?: string;
  setupScript?: string;
  environmentVariables?: string;
}

/** Its id is the conversation's. */
export type ConversationSandboxRow = { id: string } & ReplyOf<typeof conversationSandboxEndpoint>['data'];
