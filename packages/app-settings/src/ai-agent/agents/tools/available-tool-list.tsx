/*
 * Renders the catalogue tools that can still be given to the agent, in groups, under a search
 * input. The search text is the one piece of local state, and the groups are worked out again on
 * each render from the catalogue, the agent's tools and that text. A press on a card's button
 * moves the focus and then hands the entry to the parent. Nothing is taken out of the list here,
 * so the card goes away when the parent passes the new `tools`.
 */
import {
  availableEmptyLine,
  availableToolGroups,
  type CatalogueTool,
  type ToolGroup,
} from '@velmora/core/ai-agent/settings/tools/tool-catalogue';
import { toolReferenceKey, type ToolReference } from '@velmora/core/ai-agent/settings/tools/tool-references';
import {
  ADD_TOOL,
  addToolName,
  AVAILABLE_TOOLS_TITLE,
  TOOL_SEARCH_PLACEHOLDER,
  TOOLS_BEING_READ,
} from '@velmora/core/ai-agent/settings/tools/tool-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { heldRows } from '@velmora/core/async/read';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { Button } from '@velmora/ui/button/button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useState } from 'react';
import { focusNextTool } from './focus-next-tool';
import { TOOL_GRID_CLASS, ToolCard } from './tool-card';

export interface AvailableToolListProps {
  /**
   * The catalogue before the search. The words for an empty list are also chosen from these
   * unfiltered groups.
   */
  groups: readonly ToolGroup[];
  /**
   * The agent's tools, which `availableToolGroups` needs so that an enabled tool is not offered
   * again.
   */
  tools: readonly ToolReference[];
  /** True while the tools are read. This may take a while, because the site asks every MCP server. */
  reading: boolean;
  /**
   * Takes away the add buttons. The search still works, so a reader can look through the tools.
   */
  readonly: boolean;
  /**
   * Gets the whole entry and not its key, because the parent builds the new tool reference from
   * it.
   */
  onAdd: (entry: CatalogueTool) => void;
}

export function AvailableToolList({ groups, tools, reading, readonly, onAdd }: AvailableToolListProps) {
  // The raw text stays in the input, so the input follows each key even if the filter below does
  // not.
  const [search, setSearch] = useState('');
  // The filter uses this text and not `search`. Both must stay: the input shows one, the list
  // follows the other.
  const wanted = useComposedText(search);
  const available = availableToolGroups(groups, tools, wanted);

  // A group's key joins its server and its label, so two groups of one server stay apart as long
  // as their labels differ. `ReadLine` gets the filtered groups together with the reading state,
  // so rows that are already there can be shown while the read still runs.
  return (
    <section data-test="tool-picker-available" className="@container space-y-4">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <FormPaneTitle>{AVAILABLE_TOOLS_TITLE}</FormPaneTitle>
        <div className="w-full @sm:w-56">
          <TextInput
            type="search"
            aria-label={TOOL_SEARCH_PLACEHOLDER}
            placeholder={TOOL_SEARCH_PLACEHOLDER}
            data-test="tool-picker-search"
            value={search}
            onChange={(value) => setSearch(String(value))}
            // The input is inside of the agent's form, which Enter would submit.
            onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
          />
        </div>
      </div>
      {available.map((group) => (
        <Group key={`${group.server}|${group.label}`} group={group} onAdd={readonly ? null : onAdd} />
      ))}
      <ReadLine
        read={heldRows(available, !reading)}
        none={availableEmptyLine(groups, tools)}
        reading={TOOLS_BEING_READ}
        data-test="tool-picker-available-empty"
        centered
        className="py-4"
      />
    </section>
  );
}

/**
 * If `onAdd` is null, the foot of each card is null too, and `ToolCard` then leaves out the footer
 * with its spacing.
 */
function Group({ group, onAdd }: { group: ToolGroup; onAdd: AvailableToolListProps['onAdd'] | null }) {
  return (
    <div data-test="tool-picker-group" className="space-y-2">
      <h4 className="flex flex-wrap items-center gap-1.5">
        <span data-test="tool-picker-group-label" className="text-xs font-semibold text-muted">
          {toVisibleText(group.label)}
        </span>
        {group.tag && <Pill data-test="tool-picker-group-tag">{group.tag}</Pill>}
      </h4>
      <div className={TOOL_GRID_CLASS}>
        {group.tools.map((entry) => {
          // Used as the React key and as `data-test-tool`. That attribute is more than a test
          // hook: `focusNextTool` finds the neighbouring buttons by it, so a button without it
          // would be skipped.
          const key = toolReferenceKey(entry);
          return (
            <ToolCard
              key={key}
              label={entry.label}
              description={entry.description}
              functionName={entry.function_name}
              foot={
                onAdd && (
                  <Button
                    variant="link"
                    aria-label={addToolName(entry.label)}
                    data-test="tool-add"
                    data-test-tool={key}
                    onClick={({ currentTarget }) => {
                      // Must run before `onAdd`, while the pressed button is still in its section.
                      // Once the card is gone, its neighbours could not be found from it, and the
                      // focus would be lost.
                      focusNextTool(currentTarget);
                      onAdd(entry);
                    }}
                    className="py-0"
                  >
                    {ADD_TOOL}
                  </Button>
                )
              }
            />
          );
        })}
      </div>
    </div>
  );
}
