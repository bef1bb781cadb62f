/*
 * Joins the enabled and the available tools into one picker, and turns each press into a new list
 * of tools. It keeps no state: both lists get the same `tools`, so a tool moves between them when
 * the parent passes the changed list.
 */
import type { CatalogueTool } from '@velmora/core/ai-agent/settings/tools/tool-catalogue';
import {
  withoutTool,
  withToolAdded,
  type ToolReference,
} from '@velmora/core/ai-agent/settings/tools/tool-references';
import { AvailableToolList, type AvailableToolListProps } from './available-tool-list';
import { EnabledToolList, type EnabledToolListProps } from './enabled-tool-list';
import { UnreachableServersNote } from './unreachable-servers-note';

export interface ToolPickerProps
  extends Omit<EnabledToolListProps, 'onRemove'>, Pick<AvailableToolListProps, 'reading'> {
  /**
   * Gets the complete next list and not a difference.
   */
  onToolsChange: (next: readonly ToolReference[]) => void;
}

/** Two lists with the enabled and the available tools. Each tool is in exactly one of them. */
export function ToolPicker({ onToolsChange, reading, ...lists }: ToolPickerProps) {
  const { tools, catalogue, readonly } = lists;

  // `withToolAdded` gives back the same array if there is nothing to add. Comparing by identity
  // then avoids reporting a change that is none.
  function add(entry: CatalogueTool): void {
    const next = withToolAdded(tools, entry);
    if (next !== tools) onToolsChange(next);
  }

  // `focusNextTool` looks for this `data-test` value to get from one list to the search input in
  // the other, so the wrapper must keep it.
  return (
    <div data-test="tool-picker" className="space-y-6">
      <UnreachableServersNote servers={catalogue.unreachable} />
      <EnabledToolList {...lists} onRemove={(key) => onToolsChange(withoutTool(tools, key))} />
      <AvailableToolList
        groups={catalogue.groups}
        tools={tools}
        reading={reading}
        readonly={readonly}
        onAdd={add}
      />
    </div>
  );
}
