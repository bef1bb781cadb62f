/*
 * Answers two addresses meant for a browser: a readable page of a shared conversation, and a full
 * export for super administrators. Both only read the tables, and both take the messages from
 * `messagesOf`.
 */
import { isFromAI } from '@velmora/core/conversation/sender-types';
import { openRoute } from '../../../kit/serve';
import { htmlOf } from '../../../shared/live-body/body-html';
import { bodyOfMarkdown } from '../../../shared/live-body/markdown-body';
import { escapeHtml, sitePage } from '../../../shared/site-page';
import { pointUsageOf } from './point-usage';
import { conversationRecord, messageRecord, messagesOf } from './records';

/** The pages that open in the person's own browser. */
export const conversationPages = [
  openRoute('GET', '/ai-conversation/:id', ({ params }, { tables }) => {
    const row = tables.ai_conversations.get(params.id);
    // Missing, private and deleted conversations get the same answer, so a visitor can't tell them
    // apart. The optional chaining also covers a missing row.
    if (row?.visibility !== 'public' || row.deleted_at)
      return sitePage('找不到這段對話', '<p>這段對話不存在，或沒有公開分享。</p>', 404);

    const personName = tables.people.get(row.creator_id ?? '')?.name ?? '';
    // Replies are rendered from Markdown, while a person's words are escaped and shown as typed,
    // with `pre-wrap` keeping their line breaks.
    const messages = messagesOf(tables, row.id).map((message) => {
      const words = message.content ?? '';
      return isFromAI(message)
        ? `<p><b>AI</b></p>${htmlOf(bodyOfMarkdown(words))}`
        : `<p><b>${escapeHtml(personName)}</b></p><p style="white-space: pre-wrap">${escapeHtml(words)}</p>`;
    });
    return sitePage(row.title ?? 'AI 對話', `<article>${messages.join('<hr>')}</article>`);
  }),

  openRoute('GET', '/ai-conversation-export/:id', ({ person, params: { id } }, { tables }) => {
    // This site recognises a person only by the token that the program sends with its requests. A browser sends none,
    // so it is always refused.
    if (!person?.isSuperAdmin)
      return sitePage(
        '無法匯出',
        '<p>只有登入網站的超級管理員能匯出對話。練習用的網站沒有瀏覽器的登入。</p>',
        403,
      );
    // This follows the permission check, so a refused visitor gets 403 whether or not the id
    // exists.
    if (!tables.ai_conversations.get(id)) return sitePage('找不到這段對話', '', 404);

    const ofConversation = { conversation_id: id };
    return {
      conversation: conversationRecord(tables, id),
      messages: messagesOf(tables, id).map(messageRecord),
      goals: tables.ai_task_goals.where(ofConversation),
      subtasks: tables.ai_task_subtasks.where(ofConversation),
      outputs: tables.ai_task_outputs.where(ofConversation),
      context_items: tables.ai_task_context_items.where(ofConversation),
      point_usage: pointUsageOf(tables, id),
    };
  }),
];
