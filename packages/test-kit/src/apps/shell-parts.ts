import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import type { WorkspaceAppList } from '@velmora/shell/frame/shell-options';
import type { WorkspaceAppEntry } from '@velmora/shell/services/services';
import type { ComponentType } from 'react';

/** Each app's screen, or its entry where the test is about its loading. */
export type TestApps = Partial<Record<WorkspaceAppName, ComponentType | WorkspaceAppEntry>>;

export function appEntriesOf(apps: TestApps): WorkspaceAppList['apps'] {
  return Object.fromEntries(
    Object.entries(apps).map(([title, app]) => [
      title,
      'load' in app ? app : { title, load: async () => ({ default: app }) },
    ]),
  );
}
