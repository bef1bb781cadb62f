import { isHiddenByBlock, isReportableMessage } from '@velmora/core/conversation/blocks/person-block-rules';
import {
  blockActionWords,
  BLOCKED_LINE_WORDS,
  REVEAL_WORDS,
} from '@velmora/core/conversation/blocks/person-block-words';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import type { HttpClient } from '@velmora/core/http/http-client';
import { reportMessage } from '@velmora/core/report/report-requests';
import { Button } from '@velmora/ui/button/button';
import { type ReactNode, useCallback, useState } from 'react';
import { ReportDialog } from '../../report/report-dialog';
import { BlockQuestion } from './block-question';

/** The parts of the conversation app that the menu needs. */
export interface MoreActionsVisit {
  http: HttpClient;
  currentUserId: string | null | undefined;
  /** The current state of the store of the person's blocks. */
  blocks: {
    blockedIds: ReadonlySet<string>;
    revealedIds: ReadonlySet<string>;
    reveal(messageId: string): void;
    block(userId: string): Promise<void>;
  };
}

/** Reporting and blocking for one screen of messages. The screen must render `dialogs`. */
export function useMessageMoreActions(
  conversation: Pick<Conversation, 'type'> | null | undefined,
  { http, currentUserId, blocks }: MoreActionsVisit,
) {
  const [asked, setAsked] = useState<{ action: 'report' | 'block'; message: Message } | null>(null);
  const close = () => setAsked(null);

  // This depends only on the type, because a new function would render the messages again whenever the conversation's
  // row changes.
  const type = conversation?.type;
  const moreActionsOf = useCallback(
    (message: Message): ActionMenuRow[] => {
      if (!isReportableMessage(message, type && { type }, currentUserId)) return [];
      return [
        { key: 'report', label: '檢舉', run: () => setAsked({ action: 'report', message }) },
        {
          key: 'block',
          label: blockActionWords(senderNameOf(message)),
          danger: true,
          run: () => setAsked({ action: 'block', message }),
        },
      ];
    },
    [type, currentUserId],
  );

  // The list reads the words of all messages again whenever this function changes.
  const { blockedIds, revealedIds, reveal } = blocks;
  const renderInPlace = useCallback(
    (message: Message): ReactNode =>
      isHiddenByBlock(message, blockedIds, revealedIds) ? (
        <BlockedLine onReveal={() => reveal(message.id)} />
      ) : null,
    [blockedIds, revealedIds, reveal],
  );

  const dialogs =
    asked &&
    (asked.action === 'report' ? (
      <ReportDialog
        key={asked.message.id}
        title="檢舉訊息"
        send={(body) => reportMessage(http, asked.message.id, body)}
        onClose={close}
        onBlock={() => setAsked({ ...asked, action: 'block' })}
      />
    ) : (
      <BlockQuestion
        key={asked.message.id}
        name={senderNameOf(asked.message)}
        block={() => blocks.block(asked.message.sender_id!)}
        onClose={close}
      />
    ));

  return { moreActionsOf, renderInPlace, dialogs };
}

function senderNameOf(message: Message): string {
  return message.sender?.name ?? '';
}

/** Shown in place of a message from a sender whom the person has blocked. */
function BlockedLine({ onReveal }: { onReveal: () => void }) {
  return (
    <p data-test="blocked-line" className="mt-2 flex items-center gap-2 pl-10 text-xs text-muted sm:pl-11">
      {BLOCKED_LINE_WORDS}
      <Button variant="link" className="text-xs" onClick={() => onReveal()}>
        {REVEAL_WORDS}
      </Button>
    </p>
  );
}
