import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { willSendWords } from '@velmora/core/conversation/scheduled/scheduled-words';
import type { ScheduledChangeOutcome } from '@velmora/hooks/conversation/scheduled/scheduled-message-store';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

export function useScheduledToasts() {
  const toast = useWorkspaceServices()?.toast;
  const showRefusal = useRefusalToast();

  return {
    showRefusal,
    showSendTime: (sendAt: string, zone: string) =>
      void toast?.show({ title: willSendWords(sendAt, zone), tone: 'info' }),
    /**
     * Returns whether the site has accepted the change, and shows the reason if it has not. `lostText` returns the text
     * that the person could not find again then, which is offered for copying.
     */
    settle: async (change: Promise<ScheduledChangeOutcome>, lostText = () => ''): Promise<boolean> => {
      const outcome = await change;
      if (!outcome.done) showRefusal(outcome.refusal, lostText());
      return outcome.done;
    },
  };
}
