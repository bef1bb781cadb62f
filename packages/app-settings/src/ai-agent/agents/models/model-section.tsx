/*
 * Draws the card of one provider: a select for its key, if it has one, and a checkbox for each of
 * its models. It keeps no picks itself. A change is worked out from the props and handed to the
 * parent, which passes the new values down again.
 */
import type { AgentFieldErrors } from '@velmora/core/ai-agent/settings/agents/agent-field-errors';
import type { KeySelect } from '@velmora/core/ai-agent/settings/models/key-select';
import {
  ALLOWED_MODELS_TITLE,
  NO_MODEL_OFFERED_WORDS,
  withModelToggled,
  type ModelChoice,
  type ModelLabSection,
} from '@velmora/core/ai-agent/settings/models/model-picks';
import { loadedRead } from '@velmora/core/async/read';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useId } from 'react';
import { AgentFieldError } from '../agent-field-error';

const WITHDRAWN_MARK = '不再提供';
/**
 * Shown with the mark above at a model whose allowed flag is false.
 */
const WITHDRAWN_WARNING = '只有本來就在用的 Agent 才看得到它。取消勾選後就找不回來了。';

export interface ModelSectionProps {
  section: ModelLabSection;
  /**
   * Null if the provider has no key row. The select is drawn only if both this and section.keyRow
   * are set.
   */
  keySelect: KeySelect | null;
  /** The picked models of all providers. */
  models: readonly string[];
  readonly: boolean;
  errors: AgentFieldErrors;
  onKeyPick: (value: string) => void;
  /**
   * Gets the complete list for all providers, because the parent replaces its list with it. If x
   * belongs to another provider and a is ticked here, ticking b as well has to give x, a and b. A
   * list with only a and b would delete x.
   */
  onModelsChange: (models: string[]) => void;
}

export function ModelSection(props: ModelSectionProps) {
  const { section, keySelect, models, readonly, errors, onKeyPick, onModelsChange } = props;
  const { keyRow } = section;
  // Several sections are on the page at once, so fixed ids would collide. The first id lets the
  // heading name the section, and the second one connects the label to its select.
  const [titleId, selectId] = [useId(), useId()];

  // The section is a CSS container, so the number of columns for the models follows the width of
  // this card and not that of the window.
  return (
    <section
      aria-labelledby={titleId}
      data-test="model-section"
      data-test-lab={section.lab}
      className="@container space-y-3 rounded-lg border border-line p-3"
    >
      <h4 id={titleId} data-test="model-section-title" className="font-semibold">
        {section.title}
      </h4>
      {keyRow && keySelect && (
        <Label label={keyRow.label} htmlFor={selectId} className="max-w-sm">
          <SelectGroup
            {...keySelect}
            id={selectId}
            disabled={readonly}
            onChange={(value) => onKeyPick(String(value))}
          />
          <AgentFieldError field={keyRow.column} errors={errors} />
        </Label>
      )}
      <Label label={ALLOWED_MODELS_TITLE}>
        <ReadLine
          read={loadedRead(section.models)}
          none={NO_MODEL_OFFERED_WORDS}
          data-test="model-section-empty"
        />
        {section.models.length > 0 && (
          <div className="-mx-2 grid grid-cols-1 gap-x-2 @md:grid-cols-2 @2xl:grid-cols-3">
            {section.models.map((model) => (
              <CheckRow
                key={model.value}
                checked={models.includes(model.value)}
                disabled={readonly}
                onCheckedChange={() => onModelsChange(withModelToggled(models, model.value))}
              >
                <ModelWords model={model} />
              </CheckRow>
            ))}
          </div>
        )}
      </Label>
    </section>
  );
}

/**
 * A model that is no longer allowed is marked but not disabled, since only readonly locks the
 * checkboxes. A person can therefore untick it, and the warning states what that means before it
 * happens.
 */
function ModelWords({ model }: { model: ModelChoice }) {
  return (
    <>
      <span className="flex flex-wrap items-center gap-x-1.5">
        {model.label}
        {!model.allowed && <Pill tone="amber">{WITHDRAWN_MARK}</Pill>}
      </span>
      <span className="block text-xs text-muted">{model.description}</span>
      {!model.allowed && <span className="block text-xs text-warning-ink">{WITHDRAWN_WARNING}</span>}
    </>
  );
}
