/*
 * Draws the toolbar for selected rows from its props alone and keeps no state of its own. The
 * caller decides which steps are offered and, through `disabledReason`, which of them can be
 * pressed. A press travels back up through `onStep` with the step of that button. `StepButton`
 * turns one reason into the disabled state, the tooltip and the description for screen readers, so
 * the three cannot disagree.
 */
import type { BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import type { BulkStepOffer } from '@velmora/core/dataset/bulk-change/bulk-steps';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import type { BulkProgress } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import { Button } from '@velmora/ui/button/button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useId } from 'react';
import { BAR_CLASS } from './bar-look';
import { BulkProgressLine } from './bulk-progress-line';

export interface SelectionBarProps {
  name: string;
  count: number;
  progress: BulkProgress | null;
  /**
   * Null and an empty text both leave the warning line out, because the bar only tests whether
   * there is text.
   */
  warning: string | null;
  /**
   * The buttons keep this order. `step` is the React key of each button, so a step may occur only
   * once.
   */
  steps: readonly BulkStepOffer[];
  /** Returns the reason why an action is disabled, or null. */
  disabledReason: (step: BulkStep) => string | null;
  onStep: (step: BulkStep) => void;
  onClear: () => void;
}

/** Replaces the `GridBar` while rows are selected. */
export function SelectionBar(props: SelectionBarProps) {
  const { name, count, progress, warning, steps, disabledReason, onStep, onClear } = props;
  return (
    <header data-test="selection-bar" className={BAR_CLASS}>
      <h1 className="sr-only">{name}</h1>
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline gap-2">
          {/* In a narrow toolbar this needs two small lines, because a person who deletes rows must see how many. */}
          <span
            data-test="selected-count"
            className="truncate font-semibold @max-md:text-xs @max-md:whitespace-normal"
          >
            {BULK_WORDS.selected(count)}
          </span>
          <BulkProgressLine progress={progress} />
        </div>
        {warning && (
          <p data-test="selection-warning" className="truncate text-xs text-danger-ink">
            {warning}
          </p>
        )}
      </div>
      {steps.map((offer) => (
        <StepButton
          key={offer.step}
          offer={offer}
          reason={disabledReason(offer.step)}
          onPress={() => onStep(offer.step)}
        />
      ))}
      <Button variant="quiet" size="toolbar" data-test="selection-clear" onClick={onClear}>
        {BULK_WORDS.clear}
      </Button>
    </header>
  );
}

interface StepButtonProps {
  offer: BulkStepOffer;
  /**
   * Only null enables the button. An empty string would still disable it, because the checks
   * compare with null.
   */
  reason: string | null;
  onPress: () => void;
}

function StepButton({ offer: { step, label, danger }, reason, onPress }: StepButtonProps) {
  // Links the button to the hidden text below it. The id is put on the button only while that text
  // is rendered, so the description never points to a missing element.
  const reasonId = useId();
  return (
    <DisabledTooltip content={reason} className="inline-flex shrink-0">
      <Button
        variant={danger ? 'danger-outline' : 'outline'}
        size="toolbar"
        data-test="bulk-step"
        data-step={step}
        disabled={reason !== null}
        aria-describedby={reason === null ? undefined : reasonId}
        onClick={onPress}
      >
        {label}
      </Button>
      {reason !== null && (
        <span id={reasonId} className="sr-only">
          {reason}
        </span>
      )}
    </DisabledTooltip>
  );
}
