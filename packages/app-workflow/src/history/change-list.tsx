/*
 * Tells the user what restoring a version would do to the present workflow, with one row for each
 * kind of change. ChangeList turns the lists of the change into texts, and ChangeRow drops the
 * rows whose text is empty.
 */
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { changesNothing, type VersionChange } from '@velmora/core/workflow/history/version-change';

const TONE_CLASS = {
  muted: 'text-muted',
  back: 'text-success-ink',
  gone: 'text-danger-ink',
  changed: 'text-warning-ink',
};

const renamedText = ({ from, to }: { from: string; to: string }) => `${from} → ${to}`;

/** Lists what restoring a version would change. */
export function ChangeList({ change }: { change: VersionChange }) {
  // Without this case, the list below would be an empty frame.
  if (changesNothing(change))
    return (
      <p className="rounded-md bg-surface px-3 py-2 text-sm text-muted">
        這個版本和現在的流程圖、名稱與說明一模一樣。
      </p>
    );

  // An empty array joins to an empty text, which hides its row, while two names A and B give
  // 「A、B」. The name and description rows are left out by their own checks.
  const { name, description, added, removed, renamed, changed } = change;
  return (
    // A version may differ in hundreds of nodes. The keyboard can scroll the list.
    <dl
      tabIndex={0}
      aria-label="還原後會不一樣的地方"
      className="flex max-h-60 flex-col gap-2 overflow-y-auto rounded-md border border-line px-3 py-2 text-sm"
    >
      {name && <ChangeRow label="名稱會變" value={renamedText(name)} />}
      {description && <ChangeRow label="說明會變" />}
      <ChangeRow label="會加回來" tone="back" value={added.join('、')} />
      <ChangeRow label="會不見" tone="gone" value={removed.join('、')} />
      <ChangeRow label="會改名字" value={renamed.map(renamedText).join('、')} />
      <ChangeRow label="設定會變" tone="changed" value={changed.join('、')} />
    </dl>
  );
}

interface ChangeRowProps {
  label: string;
  /** For an empty text, nothing is shown. */
  value?: string;
  tone?: keyof typeof TONE_CLASS;
}

/**
 * A missing value differs from an empty one: undefined passes this test and shows the label alone,
 * as for the description, whose texts are not listed.
 */
const ChangeRow = ({ label, value, tone = 'muted' }: ChangeRowProps) =>
  value !== '' && (
    <div className="flex gap-3">
      <dt className={cn('w-16 shrink-0', TONE_CLASS[tone])}>{label}</dt>
      <dd className="min-w-0 wrap-anywhere">{value && toVisibleText(value)}</dd>
    </div>
  );
