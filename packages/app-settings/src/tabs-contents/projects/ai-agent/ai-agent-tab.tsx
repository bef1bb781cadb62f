import { errorMessage } from '@velmora/core/http/failure-lines';
import { AI_AGENT_SETTINGS_READ_FAILED } from '@velmora/core/settings/project/ai-agent/project-instructions';
import { useAiAgentProjectSettings } from '@velmora/hooks/settings/project/ai-agent/ai-agent-settings-query';
import { useProjectGone } from '@velmora/hooks/settings/project/profile/use-project-gone';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { FailureLine } from '../../failure-line';
import type { ProjectTabProps } from '../detail/project-tab-props';
import { ProjectInstructionsForm } from './project-instructions-form';

export function AiAgentTab({ projectId, onGone }: ProjectTabProps) {
  const read = useAiAgentProjectSettings(projectId);
  useProjectGone(read, onGone);

  if (read.data) return <ProjectInstructionsForm projectId={projectId} settings={read.data} />;
  return read.error ? (
    <FailureLine words={errorMessage(read.error, AI_AGENT_SETTINGS_READ_FAILED)} />
  ) : (
    <Skeleton rows={2} />
  );
}
