/*
 * Lets the person choose the source, voice and speed of spoken text and try them on an example.
 * useVoiceTab does the work and returns the read of the setting, the choices in `pick`, the
 * example in `trial` and the words of an error, while this component lays them out. The pickers
 * share the small Picker component, which ties a label to a select and passes on plain strings.
 */
import { createUseKeptForPlace } from '@velmora/app-shared/conversation/send-box/use-kept-for-place';
import { TTS_MAX_LENGTH } from '@velmora/core/conversation/speech/spoken-pieces';
import { unreadWords } from '@velmora/core/async/read';
import { VOICE_SPEEDS } from '@velmora/core/speech/voice-setting';
import { VOICE_WORDS, voiceTextHintOf } from '@velmora/core/speech/voice-words';
import { useVoiceTab } from '@velmora/hooks/speech/use-voice-tab';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup, type SelectGroupProps } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useId } from 'react';
import { createStore, type StoreApi } from 'zustand';
import { FailureLine } from './failure-line';

// The text is only played as an example, so the person can leave without a question about it.
const useKeptText = createUseKeptForPlace<StoreApi<string | null>>(() => false);

export function VoiceTab() {
  const textId = useId();
  // The typed text is kept in a store under the key 'voice' and starts as null, which differs from
  // a text that the person has emptied. The name is needed for the greeting that the box shows
  // before anything is typed.
  const { read, pick, trial, errorLine } = useVoiceTab({
    userName: useWorkspacePage().pageData.currentUser.name,
    typed: useKeptText('voice', () => createStore<string | null>(() => null)),
  });

  // The same words for all three pickers, shown where a picker has no value: first that the
  // setting is being read, or later that it was not read. No other voice is shown in the meantime.
  const placeholder = unreadWords(read);

  // Only the speed picker needs an explicit `disabled`. VOICE_SPEEDS is a constant list with
  // options to pick even before the setting is read, while the other two take their options from
  // `pick`.
  return (
    <div className="@container max-w-160 space-y-5">
      {pick.hasNothingToOffer && <StatusText>{VOICE_WORDS.noSources}</StatusText>}

      <div className="grid grid-cols-1 gap-4 @md:grid-cols-3">
        <Picker
          label={VOICE_WORDS.source}
          options={pick.sources}
          value={pick.shown?.source}
          placeholder={placeholder}
          onPick={pick.pickSource}
        />
        <Picker
          label={VOICE_WORDS.voice}
          options={pick.voices}
          value={pick.shown?.voice}
          placeholder={placeholder}
          onPick={pick.pickVoice}
        />
        <Picker
          label={VOICE_WORDS.speed}
          options={VOICE_SPEEDS}
          value={pick.speed}
          disabled={!pick.shown}
          placeholder={placeholder}
          onPick={pick.pickSpeed}
        />
      </div>

      <div className="space-y-1">
        <Label label={VOICE_WORDS.text} htmlFor={textId}>
          <Textarea
            id={textId}
            rows={4}
            maxLength={TTS_MAX_LENGTH}
            placeholder={VOICE_WORDS.textPlaceholder}
            value={trial.text}
            onChange={trial.changeText}
          />
        </Label>
        <StatusText size="xs">{voiceTextHintOf(TTS_MAX_LENGTH)}</StatusText>
      </div>

      <ReadFailed read={read} />
      <FailureLine words={errorLine} />
      <div className="flex justify-end">
        <Button disabled={!trial.canPlay} onClick={trial.play}>
          {trial.isConverting ? VOICE_WORDS.converting : VOICE_WORDS.play}
        </Button>
      </div>
    </div>
  );
}

/**
 * Takes these properties from SelectGroup, so their types follow it.
 */
interface PickerProps extends Pick<SelectGroupProps, 'options' | 'value' | 'placeholder' | 'disabled'> {
  label: string;
  /**
   * Is not called when the select reports null, so it does not have to deal with a cleared choice.
   */
  onPick(value: string): void;
}

/**
 * A value is turned into a string before it is passed on, so a number 2 would arrive as '2'. The
 * own `id`, `aria-label` and `onChange` come after the spread and therefore win over anything in
 * `select`.
 */
function Picker({ label, onPick, ...select }: PickerProps) {
  const id = useId();
  return (
    <Label label={label} htmlFor={id}>
      <SelectGroup
        {...select}
        id={id}
        aria-label={label}
        onChange={(value) => value !== null && onPick(String(value))}
      />
    </Label>
  );
}
