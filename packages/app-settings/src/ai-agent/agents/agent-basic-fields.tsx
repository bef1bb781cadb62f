/*
 * Provides the inputs for an agent's basic settings, all controlled by the draft store. A change
 * goes back through `edit` as an object that holds just the changed key, so the inputs keep no
 * copy of their own. Errors arrive as one map, and the name of a field picks its message from it.
 * A read-only form disables the inputs but still shows their values.
 */
import { paysInPoints } from '@velmora/core/ai-agent/settings/agents/agent-draft';
import type { AgentFieldErrors } from '@velmora/core/ai-agent/settings/agents/agent-field-errors';
import {
  TASK_POINT_BUDGET_LABEL,
  TASK_POINT_BUDGET_NOTE,
} from '@velmora/core/ai-agent/settings/agents/agent-words';
import {
  STARTER_PROMPTS_LABEL,
  STARTER_PROMPTS_NOTE,
  starterPromptBoxLabel,
} from '@velmora/core/ai-agent/starter-prompts';
import {
  useAgentDraft,
  type AgentDraftStore,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { AgentFieldError } from './agent-field-error';

// Each field reads only its own part of the draft, so that typing renders nothing else.

export interface AgentFieldProps {
  store: AgentDraftStore;
  readonly: boolean;
  errors: AgentFieldErrors;
}

interface AgentTextFieldProps extends AgentFieldProps {
  /**
   * The same name selects the draft value, the key of the edit and the error, so a name added here
   * must exist in all three.
   */
  field: 'name' | 'description' | 'instructions' | 'responseStyle';
  id: string;
  label: string;
  /** Set only for an input with several lines. */
  rows?: number;
  maxLength?: number;
  required?: boolean;
}

export function AgentTextField({
  store,
  readonly,
  errors,
  field,
  label,
  rows,
  ...rest
}: AgentTextFieldProps) {
  // `rows` has been taken out, so these props fit both the textarea and the single-line input.
  // `rest` brings the id and the limits; the id also serves as the label's target and the test
  // name.
  const box = {
    ...rest,
    value: useAgentDraft(store, (draft) => draft[field]),
    // The input may report a number, while the draft holds text, hence the conversion.
    onChange: (text: string | number) => store.getState().edit({ [field]: String(text) }),
    disabled: readonly,
    'aria-invalid': field in errors,
    'data-test': rest.id,
  };
  return (
    <Label label={label} htmlFor={rest.id}>
      {rows ? <Textarea {...box} rows={rows} /> : <TextInput {...box} />}
      <AgentFieldError field={field} errors={errors} />
    </Label>
  );
}

export function AgentStarterPromptFields({ store, readonly, errors }: AgentFieldProps) {
  const prompts = useAgentDraft(store, (draft) => draft.starterPrompts);

  function type(index: number, text: string): void {
    // The boxes come from the store at the time of typing, not from the last render, so an edit
    // cannot bring back an older text in another box.
    const { boxes, edit } = store.getState();
    // Replaces one box and keeps the length and order of the list: typing "c" at index 1 of ["a",
    // "b", ""] gives ["a", "c", ""]. Because boxes never move here, the index can serve as their
    // key.
    edit({ starterPrompts: boxes.starterPrompts.map((old, at) => (at === index ? text : old)) });
  }

  return (
    <Label label={STARTER_PROMPTS_LABEL}>
      <StatusText size="xs">{STARTER_PROMPTS_NOTE}</StatusText>
      {prompts.map((prompt, index) => (
        <TextInput
          key={index}
          value={prompt}
          onChange={(text) => type(index, String(text))}
          maxLength={200}
          disabled={readonly}
          aria-label={starterPromptBoxLabel(index)}
          data-test={`agent-starter-prompt-${index + 1}`}
        />
      ))}
      <AgentFieldError field="starterPrompts" errors={errors} />
    </Label>
  );
}

interface AgentSwitchFieldProps extends AgentFieldProps {
  field: 'allowsConversation' | 'allowsSpecialist' | 'allowsCoding';
  title: string;
  note: string;
  testId: string;
}

export function AgentSwitchField({
  store,
  readonly,
  errors,
  field,
  testId,
  ...words
}: AgentSwitchFieldProps) {
  // `words` is left with the title and the note, which go straight to the toggle.
  const pressed = useAgentDraft(store, (draft) => draft[field]);
  return (
    <div className="space-y-1.5">
      <ToggleWithNote
        {...words}
        pressed={pressed}
        onPressedChange={(on) => store.getState().edit({ [field]: on })}
        disabled={readonly}
        data-test={testId}
      />
      <AgentFieldError field={field} errors={errors} />
    </div>
  );
}

export function TaskPointBudgetField({ store, readonly, errors }: AgentFieldProps) {
  // One id ties the label, the input and the test names together; the reminder's becomes
  // `agent-task-point-budget-reminder`.
  const id = 'agent-task-point-budget';
  const budget = useAgentDraft(store, (draft) => draft.taskPointBudget);
  // Selects the answer and not the picks themselves, so that changing a key renders this field
  // only if the answer flips.
  const spendsPoints = useAgentDraft(store, (draft) => paysInPoints(draft.keyPicks));
  return (
    <Label label={TASK_POINT_BUDGET_LABEL} htmlFor={id}>
      <TextInput
        id={id}
        type="number"
        min={1}
        step={1}
        required
        value={budget}
        onChange={(text) => store.getState().edit({ taskPointBudget: String(text) })}
        disabled={readonly}
        aria-invalid={'taskPointBudget' in errors}
        data-test={id}
        className="max-w-40"
      />
      <AgentFieldError field="taskPointBudget" errors={errors} />
      <StatusText size="xs">{TASK_POINT_BUDGET_NOTE}</StatusText>
      {spendsPoints && (
        <StatusText size="xs" data-test={`${id}-reminder`}>
          這個 Agent 有模型使用 Velmora 點數付費，任務模式會從開始任務的人的點數扣款。
        </StatusText>
      )}
    </Label>
  );
}
