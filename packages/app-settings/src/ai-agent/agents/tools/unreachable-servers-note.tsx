/*
 * Shows a warning with one row for each server in `servers`, made of its label, an optional tag
 * and an optional reason. It has no state and takes the rows as they come from the catalogue.
 */
import type { ToolCatalogue } from '@velmora/core/ai-agent/settings/tools/tool-catalogue';
import {
  UNREACHABLE_SERVERS_NOTE,
  UNREACHABLE_SERVERS_TITLE,
} from '@velmora/core/ai-agent/settings/tools/tool-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { Pill } from '@velmora/ui/status/pill';

/** Without this note, it would look as if the missing tools did not exist. */
export function UnreachableServersNote({ servers }: { servers: ToolCatalogue['unreachable'] }) {
  // Without this, an empty warning box with a title would stay above the lists.
  if (servers.length === 0) return null;
  // The server is the key of a row, because two servers could have the same label. The reason
  // follows the label after a dash: "Weather" with the reason "timeout" reads "Weather — timeout",
  // and without a reason the dash is left out too.
  return (
    <div data-test="tool-picker-unreachable" className="space-y-1.5 rounded-lg bg-warning-wash p-3">
      <StatusText tone="warning" className="font-semibold">
        {UNREACHABLE_SERVERS_TITLE}
      </StatusText>
      <p className="text-xs text-ink/80">{UNREACHABLE_SERVERS_NOTE}</p>
      <ul className="space-y-1">
        {servers.map(({ server, label, tag, reason }) => (
          <li key={server} data-test="tool-picker-unreachable-row" data-test-server={server}>
            <b data-test="tool-picker-unreachable-name" className="font-semibold">
              {label}
            </b>
            {tag && (
              <Pill
                tone="amber"
                data-test="tool-picker-unreachable-tag"
                className="ml-1.5 ring ring-warning/50"
              >
                {tag}
              </Pill>
            )}
            {reason && ` — ${reason}`}
          </li>
        ))}
      </ul>
    </div>
  );
}
