/*
 * Holds the texts of the knowledge pane and of the picker that adds pages to it, with functions
 * for those that contain a number or a name.
 */
import { noneWords } from '../../../async/read';

export const KNOWLEDGE_PANE_TITLE = '知識';
export const KNOWLEDGE_PANE_NOTE =
  '加入知識的文檔每次都會在對話和工作流送出並需要使用額外點數。未加入知識的文檔仍能被 AI Agent 在對話或工作流中主動搜尋到。';
export const KNOWLEDGE_CHOICES_LOAD_FAILED = '讀不到知識清單，請重新整理。';
export const NO_KNOWLEDGE_YET = noneWords('還沒有任何知識文檔');

/**
 * The keys are the values of `shown` in a `KnowledgePaneRow`. 'counts' has no text, because such a
 * page is shown as 'placed' or 'later'.
 */
export const KNOWLEDGE_STATE_WORDS = {
  placed: '放進提示',
  later: '需要時才讀',
  archived: '已封存',
  trashed: '在垃圾桶',
  not_granted: '沒有權限',
} as const;

/**
 * Rounds first and always groups with commas: 1234.6 becomes 1,235.
 */
export const knowledgeSizeWords = (tokens: number) =>
  `約 ${Math.round(tokens).toLocaleString('en-US')} 個估算 token`;

export const knowledgeLimitWords = (most: number) => `知識最多 ${most} 個文檔。`;

export const ADD_KNOWLEDGE_PAGE = '加入文檔';
export const KNOWLEDGE_SEARCH_PLACEHOLDER = '以標題搜尋文檔';
export const KNOWLEDGE_OFFER_LOAD_FAILED = '讀不到可以加入的文檔，請再試一次。';
export const KNOWLEDGE_OFFER_EMPTY = noneWords(
  '沒有可以加入的文檔。只有把「檢視」發給這個 Agent 的文檔可以加入。',
);
export const KNOWLEDGE_OFFER_DONE = '完成';

export const knowledgeOfferNote = (agentName: string) =>
  `僅能加入被授予檢視權限予此「${agentName}」，或予包含它的 AI Agent 群組的文檔`;

export const knowledgeOfferCappedWords = (cap: number) => `只列出最近更新的 ${cap} 個文檔，請以標題搜尋。`;
