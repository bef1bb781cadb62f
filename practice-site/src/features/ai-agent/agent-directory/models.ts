/*
 * Holds the models, thinking levels and kinds of work that the practice site offers, and settles
 * which model settings a reply runs with. `modelRunOf` keeps a setting that the request names and
 * fills in the others.
 */
import { AUTO_PICK } from '@velmora/core/ai-agent/send-box/menu-pick';
import type { ChatModel, ChatOption, OfferedAgent } from '@velmora/core/conversation/chat-config';

export const THINKING_LEVELS: ChatOption[] = [
  { value: 'low', label: '低', description: '回答得最快' },
  { value: 'medium', label: '中', description: '多想一會兒再回答' },
  { value: 'high', label: '高', description: '想得最仔細' },
];

/**
 * The first entry is also the fallback model, so the list must not be empty and its order matters.
 */
export const MODELS: ChatModel[] = [
  { value: 'practice-swift', label: '練習・快速', lab: 'practice', description: '日常的問題' },
  { value: 'practice-deep', label: '練習・深入', lab: 'practice', description: '需要多想的工作' },
];

export const WORK_KINDS: ChatOption[] = [
  { value: 'writing', label: '寫作' },
  { value: 'research', label: '查資料' },
  { value: 'computer', label: '操作電腦' },
];

/** The model settings that a request asks for. If a key is missing or 自動, the site chooses. */
export interface ModelAsk {
  model?: string | null;
  thinking_level?: string | null;
}

/** The model settings of a reply, as its message's metadata contains them. */
export interface ModelRun {
  model: string;
  thinking_level: string;
  auto_picked?: string[];
}

export function modelRunOf(agent: OfferedAgent | undefined, ask: ModelAsk): ModelRun {
  const isPicked = (word?: string | null): word is string => Boolean(word) && word !== AUTO_PICK;
  // Only an explicit automatic pick is noted here. A missing key gets the same fallback without a
  // note, and with no notes `auto_picked` is left out altogether.
  const autoPicked = [
    ...(ask.model === AUTO_PICK ? ['自動選了模型'] : []),
    ...(ask.thinking_level === AUTO_PICK ? ['自動選了思考程度'] : []),
  ];
  return {
    model: isPicked(ask.model) ? ask.model : (agent?.defaultModel ?? MODELS[0]!.value),
    thinking_level: isPicked(ask.thinking_level) ? ask.thinking_level : 'medium',
    ...(autoPicked.length > 0 && { auto_picked: autoPicked }),
  };
}
