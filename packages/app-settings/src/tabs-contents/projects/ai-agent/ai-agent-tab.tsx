import { SETTINGS_TAB_NOT_OPEN } from '@velmora/core/settings/settings-words';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ProjectTabProps } from '../detail/project-tab-props';

export function AiAgentTab(_props: ProjectTabProps) {
  return <StatusText>{SETTINGS_TAB_NOT_OPEN}</StatusText>;
}
