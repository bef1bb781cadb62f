import { dispatchReplyEvent, type ReplyEvents } from '@velmora/core/ai-agent/reply/reply-events';
import * as build from '@velmora/core/ai-agent/reply/reply-part-builders';
import { storedPart, toolCallCountOf, type ReplyPart } from '@velmora/core/ai-agent/reply/reply-parts';
import type { Metadata } from '@velmora/core/conversation/metadata';
import { randomUUID } from 'node:crypto';
import type { EventWriter } from '../../../kit/event-stream';
import type { Site } from '../../../kit/site';
import { summariseIfLong } from '../conversations/earlier-summary';
import { chargeOfReply } from '../../../shared/points/point-prices';
import { chargeConversation } from '../conversations/point-usage';
import { charactersOf } from '../conversations/records';
import { messageRecord } from '../conversations/records';
import { saveMessage } from '../conversations/save-message';
import type { ModelRun } from '../agent-directory/models';
import { saveToolCalls } from './save-tool-calls';

/** One message of the agent while it is being written. Once it has ended, nothing more is written. */
export interface Reply {
  id: string;
  /** Only set while a client reads the reply as a stream. */
  events?: EventWriter;
  /** Sends one event, and keeps what it adds to the message. */
  emit<Name extends keyof ReplyEvents>(name: Name, data: ReplyEvents[Name]): void;
  /** Like `emit`, but the client is not told. */
  keep<Name extends keyof ReplyEvents>(name: Name, data: ReplyEvents[Name]): void;
  addMetadata(more: Metadata): void;
  parts(): readonly ReplyPart[];
  nextPosition(): number;
  /** Charges and saves the reply, unless it has failed. An empty one is not saved. */
  end(how: ReplyEnd): void;
}

export type ReplyEnd = 'complete' | 'paused' | 'stopped' | 'failed';

/** The response that a reply is streamed into. */
export interface ReplyStream {
  /** The client's id for the reply's row. */
  id: string;
  events: EventWriter;
  close(): void;
}

export interface ReplyParts {
  conversationId: string;
  /** The title for a conversation that has none yet. */
  title: string;
  modelRun: ModelRun;
  metadata: Metadata;
  kindLabel: string;
  stream?: ReplyStream;
  onEnd(): void;
}

const CHARGE_STATUS = {
  complete: 'settled',
  paused: 'settled',
  stopped: 'truncated',
  failed: 'abandoned',
} as const;

export function openReply(site: Site, given: ReplyParts): Reply {
  const { conversationId, modelRun, stream } = given;
  const id = stream?.id ?? randomUUID();
  const prompt = charactersOf(site.tables, conversationId);
  const charge = chargeConversation(site, conversationId, {
    usage: 'ai',
    kindLabel: given.kindLabel,
    status: 'open',
    charge: null,
    model: modelRun.model,
    thinkingLevel: modelRun.thinking_level,
    promptTokens: prompt,
  });
  const metadata: Metadata = { ...modelRun, ...given.metadata };
  let parts: ReplyPart[] = [];
  let hasEnded = false;

  const keep: Reply['keep'] = (name, data) =>
    dispatchReplyEvent(name, data, {
      onText: (words) => (parts = build.withWords(parts, words)),
      onReasoning: (phase, words) => (parts = build.withThinking(parts, phase, words)),
      onToolCall: (call) => (parts = build.withToolCall(parts, call)),
      onToolResult: (result) => (parts = build.withToolResult(parts, result)),
      onToolApprovalRequest({ requests }) {
        parts = build.withToolsAsked(
          parts,
          requests.map((request) => request.name),
        );
      },
    });

  function save(how: ReplyEnd, content: string): void {
    const ended = build.withReplyEnded(parts);
    const stored = { ...metadata, reply_parts: ended.map(storedPart) };
    const row = saveMessage(site, { id, conversationId, content, metadata: stored });
    saveToolCalls(site, id, ended);
    summariseIfLong(site, conversationId);
    if (how === 'complete') stream?.events.send('complete', messageRecord(row));
  }

  // Clients read the points again when the title changes, so it is written after the points were charged.
  function nameConversation(): void {
    if (site.tables.ai_conversations.get(conversationId)?.title) return;
    site.tables.ai_conversations.patch(conversationId, { title: given.title });
    stream?.events.send('title_updated', { title: given.title });
  }

  return {
    id,
    events: stream?.events,
    keep,
    emit(name, data) {
      if (hasEnded) return;
      keep(name, data);
      stream?.events.send(name, data);
    },
    addMetadata: (more) => void Object.assign(metadata, more),
    parts: () => parts,
    nextPosition: () => toolCallCountOf(parts) + 1,
    end(how) {
      if (hasEnded) return;
      hasEnded = true;
      const content = parts.flatMap((part) => (part.type === 'text' ? part.text : [])).join('');
      const completion = content.length;
      site.tables.pointCharges.patch(charge.id, {
        status: CHARGE_STATUS[how],
        ...(how !== 'failed' && {
          charge: chargeOfReply({ prompt, completion }),
          completionTokens: completion,
        }),
      });
      if (how !== 'failed' && parts.length > 0) save(how, content);
      nameConversation();
      given.onEnd();
      stream?.close();
    },
  };
}
