import * as v from 'valibot';
import { idAsText, lenientOptional, rowsOf } from '../http/endpoint';

const text = lenientOptional(v.string());
const textOrNull = lenientOptional(v.nullable(v.string()));
const flag = lenientOptional(v.boolean());
const texts = lenientOptional(rowsOf(v.string()));

export const chatOptionShape = v.object({
  value: v.string(),
  label: v.string(),
  /** The line that a menu shows under the label. */
  description: text,
});

export const chatModelShape = v.object({
  ...chatOptionShape.entries,
  /** The company that made the model. It decides the icon. */
  lab: v.fallback(v.string(), ''),
  /** The Thinking Levels that the model supports, in its own order. */
  thinkingLevels: texts,
});

export const offeredAgentShape = v.object({
  id: idAsText,
  name: v.string(),
  description: textOrNull,
  tag: textOrNull,
  /** The Default Agent replies while no Agent card is picked. */
  isDefault: flag,
  starterPrompts: texts,
  supportedModels: lenientOptional(rowsOf(chatModelShape)),
  /** The model that is used if the person picks none. */
  defaultModel: textOrNull,
  allowsConversation: flag,
  allowsCoding: flag,
  /** A workflow replies for this Agent, so it cannot work in Task Mode. */
  answeredByWorkflow: flag,
});

/** Every field may be missing, because the response may come from an older site or an older stored copy. */
export const clientConfigShape = v.object({
  conversationTypes: v.optional(v.unknown()),
  geminiModels: lenientOptional(rowsOf(chatModelShape)),
  /** The levels that the send box offers. */
  thinkingLevels: lenientOptional(rowsOf(chatOptionShape)),
  allThinkingLevels: lenientOptional(rowsOf(chatOptionShape)),
  agents: lenientOptional(rowsOf(offeredAgentShape)),
  workKinds: lenientOptional(rowsOf(chatOptionShape)),
  currentUserId: lenientOptional(idAsText),
  currentUserName: text,
  currentUserEmail: text,
  currentUserAvatarUrl: text,
  apiBaseUrl: text,
  isLoggedIn: flag,
  loginUrl: text,
  logoutUrl: text,
  powersyncUrl: text,
  // `chatConfigOf` checks these three, because it is also given copies from the device.
  features: v.optional(v.unknown()),
  siteUrl: v.optional(v.unknown()),
  cloudEnvironments: v.optional(v.unknown()),
});
