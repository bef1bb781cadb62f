/*
 * Draws the toolbar of a row from a list of steps. rowToolBarSteps says which steps suit the row
 * and the person, and the component then drops those that its host does not support. For each step
 * left, the icon, the label, the busy state and the callback are looked up by the step's name. A
 * new step therefore needs an entry in STEP_LOOKS and in presses, and the Record types enforce
 * both.
 */
import { cn } from '@velmora/core/look/cn';
import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import {
  ROW_TOOL_BAR_WORDS,
  rowToolBarSteps,
  type RowToolBarStep,
} from '@velmora/core/custom-data/row/row-steps';
import type { IconName } from '@velmora/core/look/icons';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton, type IconButtonProps } from '@velmora/ui/button/icon-button';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';

export interface RowModalActionsProps {
  row: BoxRow;
  isDraft: boolean;
  /** Whether the person may change the row. */
  mayEdit: boolean;
  /** The label of the button that moves the row to another table. */
  changeTableLabel: string;
  /**
   * Only these two steps can be disabled while they run.
   */
  busy?: { changeTable?: boolean; convert?: boolean };
  /** The buttons that may be shown. The default is all of them. */
  only?: readonly RowToolBarStep[] | null;
  className?: string;
  // A button without its callback is not shown.
  onChangeTable?: () => void;
  onConvert?: () => void;
  onTogglePin?: () => void;
  onArchive?: () => void;
  onUnarchive?: () => void;
  onShare?: () => void;
  onHistory?: () => void;
  onTrash?: () => void;
}

const STEP_LOOKS: Record<RowToolBarStep, { icon: IconName } & Pick<IconButtonProps, 'tone' | 'className'>> = {
  'change-table': { icon: 'table' },
  convert: { icon: 'document' },
  pin: { icon: 'pin' },
  unpin: { icon: 'pin', className: 'bg-primary-wash text-primary-ink' },
  archive: { icon: 'archive' },
  unarchive: { icon: 'unarchive' },
  share: { icon: 'share' },
  history: { icon: 'history' },
  trash: { icon: 'trash', tone: 'danger' },
};

/** The buttons for actions on the whole row. */
export function RowModalActions({
  row,
  isDraft,
  mayEdit,
  changeTableLabel,
  busy = {},
  only,
  className,
  ...on
}: RowModalActionsProps) {
  // Pin and unpin share one callback, since the host only toggles. Which of the two is shown
  // depends on the steps that rowToolBarSteps returns.
  const presses: Record<RowToolBarStep, (() => void) | undefined> = {
    'change-table': on.onChangeTable,
    convert: on.onConvert,
    pin: on.onTogglePin,
    unpin: on.onTogglePin,
    archive: on.onArchive,
    unarchive: on.onUnarchive,
    share: on.onShare,
    history: on.onHistory,
    trash: on.onTrash,
  };
  // The label for changing the table comes from the host and replaces any fixed word for that
  // step.
  const labels = { ...ROW_TOOL_BAR_WORDS, 'change-table': changeTableLabel };
  const isBusy: Partial<Record<RowToolBarStep, boolean>> = {
    'change-table': busy.changeTable,
    convert: busy.convert,
  };
  // A step needs a callback and, if `only` is given, a place in it. With all callbacks and `only`
  // set to ['history'], one button is left. An empty `only` hides all buttons, while null or
  // undefined hides none.
  const steps = rowToolBarSteps(row, mayEdit, isDraft).filter(
    (step) => presses[step] && (!only || only.includes(step)),
  );
  // Without this, a toolbar with no buttons would still leave an empty box in the header or
  // wherever the host puts it.
  if (steps.length === 0) return null;

  return (
    <TooltipBox>
      <div data-test="row-actions" className={cn('flex items-center gap-1', className)}>
        {steps.map((step) => {
          const { icon, ...look } = STEP_LOOKS[step];
          return (
            <IconButton
              key={step}
              {...look}
              label={labels[step]}
              data-tip={labels[step]}
              data-test={`row-step-${step}`}
              disabled={isBusy[step]}
              onClick={() => presses[step]?.()}
            >
              <Icon name={icon} />
            </IconButton>
          );
        })}
      </div>
    </TooltipBox>
  );
}
