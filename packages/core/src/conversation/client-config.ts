import * as v from 'valibot';
import { orAbsent, rowsOf } from '../http/endpoint';

const text = orAbsent(v.string());
const textOrNull = orAbsent(v.nullable(v.string()));
const flag = orAbsent(v.boolean());
const texts = orAbsent(rowsOf(v.string()));

export const ChatOptionShape = v.object({
  value: v.string(),
  label: v.string(),
  /** The one line that a menu shows under the label. */
  description: text,
});

export const ChatModelShape = v.object({
  ...ChatOptionShape.entries,
  /** Who made the model: its icon is drawn from it. */
  lab: v.fallback(v.string(), ''),
  /** The words of the Thinking Levels that it takes, in its own order. */
  thinkingLevels: texts,
});

export const OfferedAgentShape = v.object({
  id: v.string(),
  name: v.string(),
  description: textOrNull,
  tag: textOrNull,
  /** The Default Agent answers while no card of the Agent Picker is picked. */
  isDefault: flag,
  starterPrompts: texts,
  supportedModels: orAbsent(rowsOf(ChatModelShape)),
  /** The model that the site runs when nothing picks one. */
  defaultModel: textOrNull,
  allowsConversation: flag,
  allowsCoding: flag,
  /** A workflow answers for this Agent, so it takes no Task Mode. */
  answeredByWorkflow: flag,
});

/** Every field may be missing: an older site, or a copy kept from before, lacks some of them. */
export const ClientConfigShape = v.object({
  conversationTypes: v.optional(v.unknown()),
  geminiModels: orAbsent(rowsOf(ChatModelShape)),
  /** The levels that the send box offers. */
  thinkingLevels: orAbsent(rowsOf(ChatOptionShape)),
  allThinkingLevels: orAbsent(rowsOf(ChatOptionShape)),
  agents: orAbsent(rowsOf(OfferedAgentShape)),
  workKinds: orAbsent(rowsOf(ChatOptionShape)),
  currentUserId: text,
  currentUserName: text,
  currentUserEmail: text,
  currentUserAvatarUrl: text,
  currentUserIsSuperAdmin: flag,
  apiBaseUrl: text,
  isLoggedIn: flag,
  loginUrl: text,
  logoutUrl: text,
  powersyncUrl: text,
  // `chatConfigOf` checks these three, since it also gets the copies that the device kept.
  features: v.optional(v.unknown()),
  siteUrl: v.optional(v.unknown()),
  cloudEnvironments: v.optional(v.unknown()),
});
