/*
 * Takes the person's message to the assistant and offers a button that generates a prompt from the
 * chat. The draft belongs to the parent, while messages and busy states come from the assistant
 * store. Sending and generating exclude each other, yet the text box stays enabled during both.
 * Each action first puts the focus back in the box, since a click on a button would otherwise take
 * it.
 */
import { writeIn } from '@velmora/core/web/first-box';
import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import { cn } from '@velmora/core/look/cn';
import {
  ASSISTANT_WORDS,
  maySendToAssistant,
} from '@velmora/core/media-editor/image-workspace/assistant-chat';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import {
  mayGenerate,
  type PromptAssistantStore,
} from '@velmora/hooks/media-editor/image-workspace/prompt-assistant-store';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { Spinner } from '@velmora/ui/status/spinner';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useStore } from 'zustand';

export interface AssistantInputProps {
  assistant: PromptAssistantStore;
  draft: string;
  onDraftChange(draft: string): void;
}

export function AssistantInput({ assistant, draft, onDraftChange }: AssistantInputProps) {
  const { messages, isLoading, isGenerating, sendMessage, generatePrompt } = useStore(assistant);
  const offerLostWords = useLostWordsToast();
  const box = useRef<HTMLTextAreaElement>(null);
  const isBusy = isLoading || isGenerating;

  // The input keeps the focus, and can be written in, while an answer arrives.
  const write = () => writeIn(box.current!);
  // Runs after mounting, when the ref is already set.
  useEffect(write, []);

  // Sending waits for a running answer as well as for a running prompt.
  const maySend = maySendToAssistant(draft, isLoading) && !isGenerating;
  const send = () => {
    // Enter does not go through the button, so its disabled state alone would not stop a send.
    if (!maySend) return;
    write();
    onDraftChange('');
    // draft is still the text of this render, so clearing the box just before does not empty the
    // message.
    void sendMessage(draft);
  };
  const generate = async () => {
    write();
    // A result that is not empty is the prompt that was replaced. It is offered for copying so
    // that it is not lost.
    const words = await generatePrompt();
    if (words) offerLostWords({ title: '新的提示詞取代了原本的', words, copyLabel: '複製原本的提示詞' });
  };
  const sendOnEnter = (event: KeyboardEvent) => {
    // Shift+Enter keeps its line break, and an Enter that belongs to an input method is left to
    // it.
    if (event.key !== 'Enter' || event.shiftKey || isImeKey(event.nativeEvent)) return;
    event.preventDefault();
    // A held Enter sends once. Its repeats are still prevented above, so they add no line breaks
    // to the emptied box.
    if (!event.repeat) send();
  };

  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-end gap-2">
        <Textarea
          ref={box}
          rows={1}
          aria-label={ASSISTANT_WORDS.placeholder}
          placeholder={ASSISTANT_WORDS.placeholder}
          value={draft}
          onChange={onDraftChange}
          onKeyDown={sendOnEnter}
          className="field-sizing-content max-h-40 min-h-10.5 min-w-0 flex-1 resize-none py-2.5"
        />
        <button
          type="button"
          aria-label={ASSISTANT_WORDS.send}
          disabled={!maySend}
          onClick={send}
          className={cn(
            'flex size-10.5 shrink-0 cursor-pointer items-center justify-center rounded-full border border-edge text-xl text-primary-ink transition-colors',
            'not-disabled:hover:bg-primary-wash disabled:cursor-not-allowed disabled:opacity-50',
          )}
        >
          <Icon name="arrowUp" />
        </button>
      </div>
      <Button disabled={isBusy || !mayGenerate(messages)} onClick={() => void generate()}>
        {isGenerating ? <Spinner size="4" tone="quiet" /> : <Icon name="wand" />}
        {isGenerating ? ASSISTANT_WORDS.generating : ASSISTANT_WORDS.generate}
      </Button>
    </div>
  );
}
