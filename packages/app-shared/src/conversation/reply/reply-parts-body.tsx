/*
 * Turns the parts of an AI reply into elements, some of them collected in groups that fold.
 * `groupedReplyParts` decides what belongs together. Single parts and grouped ones go through the
 * same `drawPart`, which a group calls only while it is open.
 */
import {
  groupedReplyParts,
  replyPartGroupWords,
  type GroupItem,
} from '@velmora/core/ai-agent/reply/reply-part-groups';
import type { ReplyPart } from '@velmora/core/ai-agent/reply/reply-parts';
import { mentionNamesOf } from '@velmora/core/conversation/message-mentions';
import type { Message } from '@velmora/core/conversation/message';
import { useState, type ReactNode } from 'react';
import { GrowingMessageText } from '../text/growing-message-text';
import { MessageText } from '../text/message-text';
import { FOLD_RULE_CLASS, FoldButton } from './fold-button';
import { MessageThinking } from './message-thinking';
import { ToolCallLine } from './tool-call-line';

type DrawPart = (part: ReplyPart, index: number) => ReactNode;

/** The text, thinking and tool calls of an AI reply in their original order. */
export function ReplyPartsBody({ message, parts }: { message: Message; parts: readonly ReplyPart[] }) {
  // The address under which a saved call's texts are fetched. `realId` takes precedence over `id`
  // where the message has one.
  const source = { conversationId: message.conversation_id, messageId: message.realId ?? message.id };
  const mentions = mentionNamesOf(message);
  // Decides three things below: which component draws the text, how the parts are grouped, and
  // which keys the groups get.
  const isStreamed = Array.isArray(message.replyParts);

  // With these keys, unfolded parts stay open while the reply grows.
  const drawPart: DrawPart = (part, index) => {
    switch (part.type) {
      case 'text':
        return (
          <div key={index} className="not-first:mt-1.5 not-last:mb-1.5">
            {isStreamed ? (
              <GrowingMessageText text={part.text} />
            ) : (
              <MessageText isReply text={part.text} mentions={mentions} />
            )}
          </div>
        );
      case 'thinking':
        return <MessageThinking key={index} titled text={part.text} live={part.live === true} />;
      case 'tool':
        // The prefix keeps the position apart from the plain indexes used as keys beside it:
        // position 2 gives `tool-2`, which cannot clash with the part at index 2.
        return <ToolCallLine key={`tool-${part.position}`} part={part} source={source} />;
    }
  };

  // When the reply is saved, its row is shown in the same element. The different keys make its groups start folded.
  const groupKey = isStreamed ? 'streamed-group' : 'saved-group';

  return groupedReplyParts(parts, isStreamed).map((item) =>
    item.kind === 'part' ? (
      drawPart(item.part, item.index)
    ) : (
      <ReplyPartGroup key={`${groupKey}-${item.index}`} group={item} drawPart={drawPart} />
    ),
  );
}

/**
 * Parts are numbered on from the group's own index: in a group with index 3, the parts at places 0
 * and 1 are drawn as 3 and 4.
 */
function ReplyPartGroup({ group, drawPart }: { group: GroupItem; drawPart: DrawPart }) {
  // `openAtFirst` counts only when the group is mounted. A later change of it does not undo what
  // the person folded or unfolded.
  const [open, setOpen] = useState(group.openAtFirst);
  return (
    <div>
      <FoldButton open={open} onToggle={setOpen}>
        {replyPartGroupWords(group.toolCount, group.parts.length)}
      </FoldButton>
      {open && (
        <div className={FOLD_RULE_CLASS}>
          {group.parts.map((part, place) => drawPart(part, group.index + place))}
        </div>
      )}
    </div>
  );
}
