import type { FolderAllowance } from '@velmora/core/ai-agent/approval/tool-approval';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { FolderStep } from '../../computer/computer-ask';
import type { EnvironmentRow } from '../../environments/rows';
import { JobFailure } from '../work/job-failure';
import type { Work } from '../work/work';

export interface FolderUse {
  label: string;
  subject?: string;
  /** Without this allowance the person is asked first, with `reason`. */
  needs?: { allowance: FolderAllowance; reason: string };
  seconds?: number;
  /**
   * The Environment to work in. Steps that belong together pass it, because the conversation may change to another one.
   */
  environment?: EnvironmentRow;
}

/** Uses a tool that works in the conversation's Environment. */
export function inFolder(work: Work, step: FolderStep, use: FolderUse): Promise<RequestAnswer> {
  const { site, conversationId, signal } = work;
  const { label, subject, needs, seconds, environment = folderOf(work) } = use;
  const approval =
    needs && !environment[`allow_${needs.allowance}`]
      ? {
          reason: `在環境「${environment.name}」${needs.reason}`,
          folder_allowance: needs.allowance,
          work_folder_id: environment.id,
        }
      : undefined;
  // Uses the folder about which the person was asked, even if the conversation has changed to another one since.
  return work.useTool({ name: step.kind, label, subject, arguments: step.arguments, approval }, () =>
    site.services.environments.ask({
      ...step,
      environmentId: environment.id,
      conversationId,
      seconds,
      signal,
    }),
  );
}

/** The conversation's Environment. Without one the job ends. */
export function folderOf(work: Work): EnvironmentRow {
  const environment = work.site.tables.work_folders.get(work.conversation().work_folder_id ?? '');
  if (!environment) throw new JobFailure('這段對話還沒有環境。請先在輸入框的設定裡選一個環境，再說一次。');
  return environment;
}
