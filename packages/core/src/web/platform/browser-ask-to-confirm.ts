import type { AskToConfirm } from '../../platform/platform-interfaces';

export function createBrowserAskToConfirm(
  confirm: (question: string) => boolean = (question) => window.confirm(question),
): AskToConfirm {
  return { ask: async (question) => confirm(question) };
}
