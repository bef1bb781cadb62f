/*
 * Supplies the menu rows of a card and the dialogs that those rows open. One state holds both the
 * kind of dialog and its card, so at most one dialog is shown, and the report dialog can hand its
 * card over to the block question. A report goes through the caller's `report`, while a block goes
 * through `useTemplateOwnerBlock` and then tells the caller the owner's id.
 */
import { isReportableTemplate } from '@velmora/core/conversation/blocks/person-block-rules';
import { blockActionWords } from '@velmora/core/conversation/blocks/person-block-words';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import type { ReportAnswer, ReportBody } from '@velmora/core/report/report-requests';
import { REPORT_WORDS } from '@velmora/core/report/report-words';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { templateOwnerWord } from '@velmora/core/template/template-words';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useTemplateOwnerBlock } from '@velmora/hooks/template/template-owner-block';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useState } from 'react';
import { BlockQuestion } from '../conversation/blocks/block-question';
import { ReportDialog } from '../report/report-dialog';

/** Provides the 更多 menu for the templates of other people. The caller must render `dialogs` inside its own dialog. */
export function useTemplateCardActions(
  onOwnerBlocked: (ownerId: string) => void,
  report: (cardId: string, body: ReportBody) => Promise<ReportAnswer>,
) {
  const currentUserId = useWorkspacePage().pageData.currentUser.id;
  const ownerBlock = useTemplateOwnerBlock();
  // Read after the block has finished, so that the callback of the latest render is called and not
  // the one from when the question opened.
  const latestOnBlocked = useLatest(onOwnerBlocked);
  const [open, setOpen] = useState<{ dialog: 'report' | 'block'; card: SharedTemplateCard } | null>(null);
  const close = () => setOpen(null);

  function rowsOf(card: SharedTemplateCard): ActionMenuRow[] {
    // With an empty list, TemplateCard leaves out the menu button.
    if (!isReportableTemplate(card, currentUserId)) return [];
    return [
      { key: 'report', label: REPORT_WORDS.action, run: () => setOpen({ dialog: 'report', card }) },
      {
        key: 'block',
        label: blockActionWords(templateOwnerWord(card)),
        danger: true,
        run: () => setOpen({ dialog: 'block', card }),
      },
    ];
  }

  async function block({ owner_id }: SharedTemplateCard): Promise<void> {
    // This error and a failed mutation both reject the promise given to `BlockQuestion`, and
    // `onOwnerBlocked` is then not called.
    if (!owner_id) throw new Error('The template names no owner.');
    await ownerBlock.mutateAsync(owner_id);
    latestOnBlocked.read()(owner_id);
  }

  // Null while nothing is open. The key ties the state of the report dialog to one card.
  const dialogs =
    open &&
    (open.dialog === 'report' ? (
      <ReportDialog
        key={open.card.id}
        title={REPORT_WORDS.templateTitle}
        send={(body) => report(open.card.id, body)}
        onClose={close}
        onBlock={() => setOpen({ ...open, dialog: 'block' })}
      />
    ) : (
      <BlockQuestion
        name={templateOwnerWord(open.card)}
        block={() => block(open.card)}
        onClose={close}
        testId="template-block-question"
      />
    ));

  return { rowsOf, dialogs };
}
