/*
 * Builds the cards for the tools that an agent has enabled. Each source of words (the catalogue,
 * the workflows that are not granted, the tools that are not offered) becomes a reader that looks
 * up a tool by its reference key. For each tool the first reader with an answer supplies the
 * words, and the key and the agent's own reference are added to them. The cards therefore follow
 * the order of the agent's list, and the options of a tool stay with its card.
 */
import type { ToolCatalogue } from './tool-catalogue';
import { toolReferenceKey, type ToolReference } from './tool-references';

export const SEND_EMAIL_TOOL = String.raw`App\AI\Tools\Communication\SendEmailTool`;

export const NOT_GRANTED_LABEL = '沒有開放的工作流';
export const NOT_GRANTED_DESCRIPTION = '這個工作流沒有開放給這個 AI Agent，目前不會生效。';

/** The explanation for each value of the site's `why`. */
export const NOT_OFFERED_NOTES: ReadonlyMap<string, string> = new Map([
  ['not_granted', '這個 MCP 伺服器沒有開放給這個 AI Agent，目前不會生效。'],
  ['disabled', '這個 MCP 伺服器已經停用，目前不會生效。'],
  ['unreachable', '現在連不上這個 MCP 伺服器。'],
  ['missing', '這個 MCP 伺服器已經不提供這個工具。'],
]);
/**
 * Used for a reason that NOT_OFFERED_NOTES does not know, so that such a card still has a note.
 */
const NOT_OFFERED_FOR_UNKNOWN_REASON = '這個工具目前不在可用的清單上。';

export interface EnabledToolCard {
  kind: 'catalogue' | 'not-granted' | 'not-offered';
  key: string;
  /** The tool with its options, as the agent's list has it. */
  tool: ToolReference;
  label: string;
  description: string;
  functionName: string | null;
  sourceTag: string | null;
  note: string | null;
}

/** An MCP server whose tools the agent may use. */
export interface OutsideServer {
  label: string;
  /** The name of its project. */
  tag: string;
}

interface CardSources {
  catalogue: ToolCatalogue;
  servers: ReadonlyMap<string, OutsideServer>;
  notGranted: readonly ToolReference[];
}

type CardWords = Omit<EnabledToolCard, 'key' | 'tool'>;
type CardReader = (key: string) => CardWords | undefined;

/**
 * The order is the precedence: a tool that is in the catalogue and also in a later list gets the
 * catalogue card.
 */
const CARD_READERS = [catalogueCards, notGrantedCards, notOfferedCards];

/** A tool that is in none of the site's lists gets no card, but stays in the agent's list. */
export function enabledToolCards(
  tools: readonly ToolReference[],
  catalogue: ToolCatalogue,
  notGranted: readonly ToolReference[],
): EnabledToolCard[] {
  const sources: CardSources = { catalogue, servers: outsideServersOf(catalogue), notGranted };
  // The readers are made once for the whole list, so each source is indexed once and not again for
  // every tool.
  const readers = CARD_READERS.map((readerOver) => readerOver(sources));
  return tools.flatMap((tool) => {
    const key = toolReferenceKey(tool);
    const words = readers.map((read) => read(key)).find(Boolean);
    return words ? [{ ...words, key, tool }] : [];
  });
}

export function isMailCard({ kind, tool }: EnabledToolCard): boolean {
  // The kind is checked too, so a mail tool that the catalogue does not contain is not a mail
  // card.
  return kind === 'catalogue' && tool.name === SEND_EMAIL_TOOL;
}

export function outsideServersOf({
  groups,
  unreachable,
  notOffered,
}: ToolCatalogue): Map<string, OutsideServer> {
  const servers = new Map<string, OutsideServer>();
  for (const { server, label, tag } of [...groups, ...unreachable, ...notOffered]) {
    // The first entry of a server wins, so the label of a group goes before that of the other two
    // lists. A blank tag is accepted, but an entry whose tag is null or left out is skipped.
    if (server && typeof tag === 'string' && !servers.has(server)) servers.set(server, { label, tag });
  }
  return servers;
}

function catalogueCards({ catalogue, servers }: CardSources): CardReader {
  // Each tool carries its group along, because the group's label is the source tag for a tool
  // without a known server.
  const entries = catalogue.groups.flatMap((group) => group.tools.map((tool) => ({ ...tool, group })));
  return readerOf(entries, (entry) => ({
    kind: 'catalogue',
    label: entry.label,
    description: entry.description,
    functionName: entry.function_name,
    sourceTag: outsideSourceOf(entry, servers) ?? entry.group.label,
    note: null,
  }));
}

function notGrantedCards({ notGranted }: CardSources): CardReader {
  return readerOf(notGranted, () => ({
    kind: 'not-granted',
    label: NOT_GRANTED_LABEL,
    description: NOT_GRANTED_DESCRIPTION,
    functionName: null,
    sourceTag: null,
    note: null,
  }));
}

function notOfferedCards({ catalogue, servers }: CardSources): CardReader {
  // The lookup is by exact key, so an entry named "*" gives words only to a reference that is
  // itself named "*", not to single tools of that server.
  return readerOf(catalogue.notOffered, (entry) => ({
    kind: 'not-offered',
    label: entry.name === '*' ? `${entry.label}：全部工具` : entry.name,
    description: '',
    functionName: null,
    sourceTag: outsideSourceOf(entry, servers),
    note: NOT_OFFERED_NOTES.get(entry.why) ?? NOT_OFFERED_FOR_UNKNOWN_REASON,
  }));
}

function readerOf<Entry extends ToolReference>(
  entries: readonly Entry[],
  wordsOf: (entry: Entry) => CardWords,
): CardReader {
  // If two entries have the same key, the later one replaces the earlier one.
  const byKey = new Map(entries.map((entry) => [toolReferenceKey(entry), entry]));
  return (key) => {
    const entry = byKey.get(key);
    return entry && wordsOf(entry);
  };
}

function outsideSourceOf({ server }: ToolReference, servers: CardSources['servers']): string | null {
  const found = server ? servers.get(server) : undefined;
  if (!found) return null;
  // The label "倉庫" with the tag "門市" gives "倉庫（門市）". With a blank tag only the label is left,
  // without empty brackets.
  return found.tag ? `${found.label}（${found.tag}）` : found.label;
}
