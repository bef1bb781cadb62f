/*
 * Renders the text fields of a skill. No box keeps text of its own: each one selects its value
 * from the shared draft store and writes every change back with `edit`. A saved skill shows its
 * key as fixed text, and a new one gets an input for it. The error of the key also comes from the
 * store, and the pane answers it by scrolling to the input.
 */
import { SKILL_KEY_MAX_LENGTH } from '@velmora/core/ai-agent/settings/skills/skill-key';
import type { AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import {
  SKILL_FIELD_LABELS,
  SKILL_KEY_FIXED_HELP,
  SKILL_KEY_HINT,
  SKILL_KEY_PLACEHOLDER,
  SKILL_PROMPT_HELP,
} from '@velmora/core/ai-agent/settings/skills/skill-words';
import {
  useSkillDraft,
  type SkillDraftStore,
} from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { useEffect, useId, useRef } from 'react';
import { useStore } from 'zustand';

/**
 * `readonly` disables the inputs instead of hiding them, so somebody without the right to edit can
 * still read the texts.
 */
interface BoxProps {
  store: SkillDraftStore;
  readonly: boolean;
}

/** The 基本 tab: the "/" command of the skill, and the instructions that it adds. */
export function SkillBasicPane({ skill, ...box }: BoxProps & { skill: AgentSkill | null }) {
  // `skill` is null until the first save. After that, the fixed key takes the place of the input.
  return (
    <div className="space-y-5">
      {skill ? <FixedKey skill={skill} /> : <KeyBox {...box} />}
      <LineBox {...box} field="label" maxLength={50} />
      <LineBox {...box} field="description" maxLength={255} />
      <PromptBox {...box} />
    </div>
  );
}

/**
 * The slash is added for display and is not part of the key: `patrol` is shown as `/patrol`.
 * `select-text` lets the person select and copy it.
 */
function FixedKey({ skill }: { skill: AgentSkill }) {
  return (
    <Label label={SKILL_FIELD_LABELS.key}>
      <p data-test="skill-key" className="font-mono select-text">
        /{skill.key}
      </p>
      <StatusText size="xs">{SKILL_KEY_FIXED_HELP}</StatusText>
    </Label>
  );
}

function KeyBox({ store, readonly }: BoxProps) {
  const id = useId();
  const key = useSkillDraft(store, (draft) => draft.key);
  // An empty string means that there is no error. Then the alert is left out, `aria-invalid` is
  // false and nothing scrolls.
  const error = useStore(store, (state) => state.keyError);
  const field = useRef<HTMLDivElement>(null);
  // In a small window, 儲存 is a whole screen below this input.
  useEffect(() => {
    // This runs on mount and when the error text changes, so typing with an unchanged error does
    // not move the page.
    if (error) bringIntoView(field.current);
  }, [error]);

  return (
    <Label ref={field} label={SKILL_FIELD_LABELS.key} htmlFor={id} className="scroll-mt-4">
      <TextInput
        id={id}
        value={key}
        onChange={(typed) => store.getState().edit({ key: String(typed) })}
        maxLength={SKILL_KEY_MAX_LENGTH}
        placeholder={SKILL_KEY_PLACEHOLDER}
        spellCheck={false}
        disabled={readonly}
        aria-invalid={error !== ''}
      />
      <StatusText size="xs">{SKILL_KEY_HINT}</StatusText>
      {error && (
        <StatusText tone="error" size="xs" role="alert" data-test="skill-key-error">
          {error}
        </StatusText>
      )}
    </Label>
  );
}

/**
 * Serves both one-line fields. `field` chooses the label, the value that is read and the property
 * that is edited, so these three cannot drift apart.
 */
function LineBox({
  store,
  readonly,
  field,
  maxLength,
}: BoxProps & { field: 'label' | 'description'; maxLength: number }) {
  const id = useId();
  const value = useSkillDraft(store, (draft) => draft[field]);
  return (
    <Label label={SKILL_FIELD_LABELS[field]} htmlFor={id} required>
      <TextInput
        id={id}
        value={value}
        onChange={(typed) => store.getState().edit({ [field]: String(typed) })}
        maxLength={maxLength}
        required
        disabled={readonly}
      />
    </Label>
  );
}

/**
 * The text goes into the draft exactly as typed. Leading spaces are kept, also after a save.
 */
function PromptBox({ store, readonly }: BoxProps) {
  const id = useId();
  const prompt = useSkillDraft(store, (draft) => draft.prompt);
  return (
    <Label label={SKILL_FIELD_LABELS.prompt} htmlFor={id} required>
      <Textarea
        id={id}
        rows={14}
        value={prompt}
        onChange={(typed) => store.getState().edit({ prompt: typed })}
        required
        disabled={readonly}
      />
      <StatusText size="xs">{SKILL_PROMPT_HELP}</StatusText>
    </Label>
  );
}
