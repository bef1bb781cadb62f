/*
 * Renders one approval as a scrolling group of tool calls with a row of choices and status texts
 * below it. Status, earlier decision, expiry and canDecide form one state, from which both the
 * buttons and the status line are derived. Separately, the text of the requests is watched until
 * it was read, and the result decides whether approving is blocked. A press passes the choice's
 * answer to onDecide; the card stores nothing about it and shows the outcome only through its
 * props.
 */
import {
  type ToolApproval,
  type ToolApprovalAnswer,
  type ToolApprovalDecision,
  toolApprovalExpiresAtMs,
  type ToolApprovalRequest,
} from '@velmora/core/ai-agent/approval/tool-approval';
import {
  showsToolApprovalButtons,
  type ToolApprovalChoice,
  toolApprovalChoices,
  toolApprovalStatusLine,
  whyNotApprovable,
} from '@velmora/core/ai-agent/approval/tool-approval-card';
import { hasToolApprovalArguments } from '@velmora/core/ai-agent/approval/tool-approval-request';
import { toFoldedText } from '@velmora/core/text/visible-text';
import { useToolApprovalExpired } from '@velmora/hooks/ai-agent/chat/approval/use-tool-approval-expired';
import { Button } from '@velmora/ui/button/button';
import { keepFocusIn } from '@velmora/ui/button/keep-focus-in';
import { StatusText } from '@velmora/ui/form/status-text';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { ConversationIcon } from '../../../conversation/conversation-icon';
import { inWrittenLines, inWrittenOrder } from './as-written';
import { ToolApprovalArguments } from './tool-approval-arguments';
import { useReadToTheEnd } from './use-read-to-the-end';

/**
 * The buttons disappear with the answer. If the focus moved to the next button of the page, a second Enter would press
 * that.
 */
const keepFocusInCard = keepFocusIn('[data-test=tool-approval-card]');

/**
 * The Record type demands an entry for each choice key, so a new kind of choice does not compile
 * until it has a test id here.
 */
export const CHOICE_TEST_IDS: Record<ToolApprovalChoice['key'], string> = {
  approve: 'tool-approval-approve',
  'approve-and-allow': 'tool-approval-approve-and-allow',
  'approve-and-allow-site': 'tool-approval-approve-and-allow-site',
  reject: 'tool-approval-reject',
};

export interface ToolApprovalCardProps {
  approval: ToolApproval;
  /** Whether this question may still be answered. */
  canDecide: boolean;
  /** True while something is being sent, so that no answer can be given. */
  busy: boolean;
  /**
   * Why no answer can be given now, shown as the tooltip of the buttons. The check is against
   * null, so any string, even an empty one, disables rejecting as well as approving.
   */
  blockedBy?: string | null;
  /** The answer that the person has already given. */
  decision?: ToolApprovalDecision | null;
  /** The reason why the last answer failed. */
  refusal?: string | null;
  /**
   * Called once per press with the answer of that choice. Nothing is awaited, so the caller
   * reports progress and failure through busy, decision and refusal.
   */
  onDecide(answer: ToolApprovalAnswer): void;
}

/** Lists the tool calls that wait for the person's consent, and asks for it. */
export function ToolApprovalCard({
  approval,
  canDecide,
  busy,
  blockedBy = null,
  decision = null,
  refusal = null,
  onDecide,
}: ToolApprovalCardProps) {
  const isExpired = useToolApprovalExpired(
    approval.status === 'pending' ? toolApprovalExpiresAtMs(approval) : null,
  );
  // busy is kept out of this shared state because only the buttons depend on it. The status line
  // is worked out the same way whether or not something is being sent.
  const cardState = { status: approval.status, decision, isExpired, canDecide };
  const showsButtons = showsToolApprovalButtons({ ...cardState, busy });
  const statusLine = toolApprovalStatusLine(cardState);
  // This string identifies what has to be read, and a change in it makes the card unread again.
  // The id keeps two requests with equal label and reason apart. A missing label or reason joins
  // as an empty piece: id "a" without a label and with reason "x" gives "a", an empty line and
  // "x".
  const calls = approval.requests.flatMap(({ id, label, reason }) => [id, label, reason]).join('\n');
  const { whole, wasRead } = useReadToTheEnd(calls);
  // wasRead is null at first, and comparing with true makes that count as unread. The explanation
  // below is held back while it is null, so a disabled button does not come with a text that
  // flashes up at once.
  const whyBlocked = whyNotApprovable(approval, wasRead === true);
  // Once the question is settled its outcome is known, so "the answer may have been sent" would contradict it.
  const openRefusal = approval.status === 'pending' ? refusal : null;

  // The two one-pixel divs must remain the first and last child of the scrolling group, because
  // useReadToTheEnd observes exactly those children. Until the text was read, the group can take
  // the focus, so that the keyboard can scroll it.
  return (
    <div
      data-test="tool-approval-card"
      tabIndex={-1}
      className="my-2 rounded-xl border border-line bg-surface-2 text-sm shadow-sm"
    >
      {/* In most windows, this height fits above the buttons, so that the chat need not be scrolled to read it. */}
      <div
        ref={whole}
        role="group"
        aria-label="等你決定的內容"
        tabIndex={wasRead ? undefined : 0}
        data-test="tool-approval-calls"
        className="max-h-[40vh] overflow-y-auto p-4"
      >
        <div className="-mb-px h-px" />
        <ul className="space-y-4">
          {approval.requests.map((request) => (
            <WaitingCall key={request.id} request={request} />
          ))}
        </ul>
        <div className="h-px" />
      </div>
      {(showsButtons || statusLine || openRefusal) && (
        <div className="flex flex-wrap items-center gap-2 border-t border-line px-4 py-3">
          {showsButtons && (
            <div ref={keepFocusInCard} className="contents">
              {toolApprovalChoices(approval).map(({ key, answer, words, variant }) => {
                // Judged by the decision and not by the key, so a choice that approves and also
                // allows more is held back in the same way. Rejecting stays possible while the
                // text is unread.
                const isApproving = answer.decision === 'approve';
                return (
                  <DisabledTooltip key={key} content={blockedBy}>
                    <Button
                      variant={variant}
                      className="max-w-full shrink text-left wrap-anywhere whitespace-normal"
                      data-decides=""
                      data-test={CHOICE_TEST_IDS[key]}
                      disabled={blockedBy !== null || (isApproving && whyBlocked !== null)}
                      onClick={() => onDecide(answer)}
                    >
                      <ConversationIcon name={isApproving ? 'check' : 'close'} size="3.5" />
                      {words}
                    </Button>
                  </DisabledTooltip>
                );
              })}
            </div>
          )}
          {showsButtons && wasRead !== null && whyBlocked && <StatusText size="xs">{whyBlocked}</StatusText>}
          {statusLine && <StatusText data-test="tool-approval-status">{statusLine}</StatusText>}
          {openRefusal && (
            <StatusText role="alert" tone="error" data-test="tool-approval-refusal" className="w-full">
              {openRefusal}
            </StatusText>
          )}
        </div>
      )}
    </div>
  );
}

/**
 * Shows one request. Only a null or undefined label falls back to the folded name; an empty label
 * would be shown as it is. The reason keeps its line breaks through whitespace-pre-wrap.
 */
function WaitingCall({ request }: { request: ToolApprovalRequest }) {
  return (
    <li className="space-y-1">
      <p className="flex items-center gap-2 font-semibold">
        <ConversationIcon name="lock" size="3.5" className="text-warning-ink" />
        <span data-test="tool-approval-name" className="wrap-anywhere">
          {inWrittenOrder(request.label ?? toFoldedText(request.name))}
        </span>
      </p>
      {request.reason && (
        <p
          data-test="tool-approval-reason"
          className="overflow-clip wrap-anywhere whitespace-pre-wrap text-muted"
        >
          {inWrittenLines(request.reason)}
        </p>
      )}
      {hasToolApprovalArguments(request) && <ToolApprovalArguments request={request} />}
    </li>
  );
}
