import * as v from 'valibot';
import { idAsText, rowsOf } from '../../../http/endpoint';
import { toolReferenceKey, toolReferenceShape, type ToolReference } from './tool-references';
import { noneWords, type NoneWords } from '../../../async/read';

const text = v.nullish(v.string(), '');

const catalogueToolShape = v.object({
  ...v.omit(toolReferenceShape, ['options']).entries,
  label: v.string(),
  description: text,
  /** The name by which the model calls the tool. */
  function_name: v.nullish(v.string(), null),
});

export const toolGroupShape = v.object({
  label: v.string(),
  /** Only set for the tools of an MCP server: its id, and the name of its project as the `tag`. */
  server: v.nullish(idAsText),
  tag: v.nullish(v.string()),
  /** `type` and `account_kind` are set if the tools of the group need an account. */
  type: v.nullish(v.string()),
  account_kind: v.nullish(v.string()),
  tools: rowsOf(catalogueToolShape),
});

const serverEntries = { server: idAsText, label: v.string(), tag: text };

export const toolCatalogueShape = v.object({
  groups: rowsOf(toolGroupShape),
  /** The MCP servers that did not respond. */
  unreachable: v.optional(rowsOf(v.object({ ...serverEntries, reason: text })), () => []),
  /** The agent's MCP tools that are in none of the groups. */
  notOffered: v.optional(
    rowsOf(v.object({ ...serverEntries, source: v.string(), name: v.string(), why: text })),
    () => [],
  ),
});

export type CatalogueTool = v.InferOutput<typeof catalogueToolShape>;
export type ToolGroup = v.InferOutput<typeof toolGroupShape>;
export type ToolCatalogue = v.InferOutput<typeof toolCatalogueShape>;
export type AccountToolGroup = ToolGroup & { type: string; account_kind: string };

export const EMPTY_TOOL_CATALOGUE: ToolCatalogue = { groups: [], unreachable: [], notOffered: [] };

export const TOOL_CATALOGUE_LOAD_FAILED = '工具清單載入失敗，請重新整理再試一次。';

export function withWorkflowGroup(groups: readonly ToolGroup[], group: ToolGroup | null): ToolGroup[] {
  return group ? [...groups, group] : [...groups];
}

export function accountGroupsOf(groups: readonly ToolGroup[]): AccountToolGroup[] {
  return groups.filter((group): group is AccountToolGroup => Boolean(group.type && group.account_kind));
}

/** The tools that match the search and that the agent does not have yet. */
export function availableToolGroups(
  groups: readonly ToolGroup[],
  tools: readonly ToolReference[],
  search: string,
): ToolGroup[] {
  const held = new Set(tools.map(toolReferenceKey));
  const words = search.trim().toLocaleLowerCase();
  const isAvailable = (tool: CatalogueTool) =>
    !held.has(toolReferenceKey(tool)) &&
    [tool.label, tool.description, tool.function_name].some((text) =>
      text?.toLocaleLowerCase().includes(words),
    );
  return groups
    .map((group) => ({ ...group, tools: group.tools.filter(isAvailable) }))
    .filter((group) => group.tools.length > 0);
}

/** The text that tells why no tool is available. */
export function availableEmptyLine(groups: readonly ToolGroup[], tools: readonly ToolReference[]): NoneWords {
  if (groups.every((group) => group.tools.length === 0)) return noneWords('目前沒有可用的工具。');
  const areAllHeld = availableToolGroups(groups, tools, '').length === 0;
  return areAllHeld ? noneWords('所有工具都已經啟用。') : noneWords('找不到符合的工具。');
}
