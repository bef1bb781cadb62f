/*
 * Shows labels as pills that wrap. A label is also the React key, so labels must differ.
 */
import { Pill } from '@velmora/ui/status/pill';

export function PermissionTags({ labels }: { labels: readonly string[] }) {
  return (
    <span data-test="permission-word-tags" className="flex min-w-0 flex-wrap gap-1">
      {labels.map((label) => (
        <Pill key={label}>{label}</Pill>
      ))}
    </span>
  );
}
