import * as v from 'valibot';
import { idAsText } from '../../../http/endpoint';

export const toolReferenceShape = v.object({
  source: v.string(),
  /** The id of the MCP server that provides the tool. */
  server: v.nullish(idAsText, null),
  /** "*" stands for all tools of the server. */
  name: v.string(),
  /** If a save leaves this out, the site keeps the stored options. An empty object clears them. */
  options: v.nullish(v.record(v.string(), v.unknown())),
});

/** One entry of an agent's `tools`. */
export type ToolReference = v.InferOutput<typeof toolReferenceShape>;

type Tools = readonly ToolReference[];

export const MAILBOX_OPTION = 'credential_id';

/** The options are left out, because a tool with another mailbox is still the same tool. */
export function toolReferenceKey({ source, server, name }: ToolReference): string {
  return `${source}|${server ?? ''}|${name}`;
}

/** Copies only the reference from a catalogue entry, not its label and description. */
export function withToolAdded(tools: Tools, { source, server, name }: ToolReference): Tools {
  const added = { source, server, name };
  const key = toolReferenceKey(added);
  return tools.some((tool) => toolReferenceKey(tool) === key) ? tools : [...tools, added];
}

export function withoutTool(tools: Tools, key: string): Tools {
  return tools.filter((tool) => toolReferenceKey(tool) !== key);
}

export function mailboxOf({ options }: ToolReference): string {
  const id = options?.[MAILBOX_OPTION];
  return typeof id === 'string' || typeof id === 'number' ? String(id) : '';
}

/** Always sets `options`, because without them the site would keep the old mailbox. */
export function withMailbox(tools: Tools, key: string, credentialId: string): Tools {
  return tools.map((tool) =>
    toolReferenceKey(tool) === key
      ? { ...tool, options: withPick(tool.options ?? {}, MAILBOX_OPTION, credentialId) }
      : tool,
  );
}

export function toolAccountOf(accounts: Record<string, string>, type: string): string {
  return accounts[type] ?? '';
}

/** A type without an account is removed from the map, so that picking and clearing an account counts as no change. */
export function withToolAccount(
  accounts: Record<string, string>,
  type: string,
  credentialId: string,
): Record<string, string> {
  return withPick(accounts, type, credentialId);
}

function withPick<Value>(
  picks: Record<string, Value>,
  name: string,
  id: string,
): Record<string, Value | string> {
  const { [name]: _old, ...others } = picks;
  return id === '' ? others : { ...others, [name]: id };
}
