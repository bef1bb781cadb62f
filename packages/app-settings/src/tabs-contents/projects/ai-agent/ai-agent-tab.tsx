/*
 * The tab reads the project's settings for AI agents and hands them to the form once they are
 * loaded; until then it shows a skeleton or the failed read. The same query also feeds the check
 * for a project that is gone, which reports through onGone.
 */
import { readOf } from '@velmora/core/async/read';
import { AI_AGENT_SETTINGS_READ_FAILED } from '@velmora/core/settings/project/ai-agent/project-instructions';
import { useAiAgentProjectSettings } from '@velmora/hooks/settings/project/ai-agent/ai-agent-settings-query';
import { useProjectGone } from '@velmora/hooks/settings/project/profile/use-project-gone';
import { NotRead } from '@velmora/ui/status/not-read';
import { Skeleton } from '@velmora/ui/status/skeleton';
import type { ProjectTabProps } from '../detail/project-tab-props';
import { ProjectInstructionsForm } from './project-instructions-form';

export function AiAgentTab({ projectId, onGone }: ProjectTabProps) {
  const settings = useAiAgentProjectSettings(projectId);
  useProjectGone(settings, onGone);
  const read = readOf(settings, AI_AGENT_SETTINGS_READ_FAILED);

  if (read.state !== 'loaded') return <NotRead read={read} reading={<Skeleton rows={2} />} />;
  return <ProjectInstructionsForm projectId={projectId} settings={read.value} />;
}
