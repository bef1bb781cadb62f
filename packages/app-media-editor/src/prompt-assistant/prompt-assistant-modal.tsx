import { ASSISTANT_WORDS } from '@velmora/core/media-editor/image-workspace/assistant-chat';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import type {
  AssistantMessage,
  PromptAssistantStore,
} from '@velmora/hooks/media-editor/image-workspace/prompt-assistant-store';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { AssistantInput } from './assistant-input';
import { AssistantMessages } from './assistant-messages';

/**
 * The dialog 提示詞小助手. One dialog serves all cards of the 圖像工作台. It is always mounted, and its store decides whether it
 * is open.
 */
export function PromptAssistantModal() {
  const { assistant } = useMediaEditor().stores;
  const isOpen = useStore(assistant, (state) => state.isOpen);
  const mode = useStore(assistant, (state) => state.mode);
  const error = useStore(assistant, (state) => state.error);
  // The typed text is stored outside of the dialog, so that it is kept if the dialog is closed by mistake. Messages
  // that were sent but not answered are added to it again.
  const [draft, setDraft] = useState('');
  const messages = useStore(assistant, (state) => state.messages);
  const unanswered = messages.slice(messages.findLastIndex(isAnswer) + 1);
  const words = [...unanswered.map(({ content }) => content), draft].filter(Boolean).join('\n');
  useUnsavedForm({ hasUnsaved: words.trim() !== '' });
  if (!isOpen) return null;

  const close = () => {
    setDraft(words);
    assistant.getState().close();
  };

  return (
    <ModalShell
      title={ASSISTANT_WORDS.title}
      handlesTypedText
      widthClass="max-w-2xl"
      windowScroll
      closesOnBackdrop
      onClose={close}
      bodyClass="flex flex-col gap-3 p-4"
    >
      {mode === 'pending' ? (
        <ChangeOrNew assistant={assistant} />
      ) : (
        <>
          <AssistantMessages assistant={assistant} />
          {error && (
            <StatusText tone="error" role="alert">
              {error}
            </StatusText>
          )}
          <AssistantInput assistant={assistant} draft={draft} onDraftChange={setDraft} />
          <NewestInView assistant={assistant} />
        </>
      )}
    </ModalShell>
  );
}

/** While a response is awaited, its message is empty. */
const isAnswer = ({ role, content }: AssistantMessage) => role === 'assistant' && content !== '';

/** Asks whether to change the card's prompt or to write a new one. */
function ChangeOrNew({ assistant }: { assistant: PromptAssistantStore }) {
  const { selectModifyMode, selectCreateMode } = assistant.getState();
  return (
    <div className="mx-auto flex min-h-100 w-full grow max-w-sm flex-col items-center justify-center gap-3 text-center">
      <Icon name="sparkles" className="text-3xl text-primary-ink" />
      <h3 className="text-base font-semibold">{ASSISTANT_WORDS.pendingHeading}</h3>
      <p className="mb-2 text-muted">{ASSISTANT_WORDS.pendingNote}</p>
      <Button className="w-full" onClick={selectModifyMode}>
        {ASSISTANT_WORDS.modify}
      </Button>
      <Button variant="outline" className="w-full" onClick={selectCreateMode}>
        {ASSISTANT_WORDS.create}
      </Button>
      <p className="text-xs text-muted">{ASSISTANT_WORDS.pendingHint}</p>
    </div>
  );
}

/** Scrolls to each new message, and to the end of an answer while it streams, unless the person has scrolled up. */
function NewestInView({ assistant }: { assistant: PromptAssistantStore }) {
  const end = useRef<HTMLDivElement>(null);
  const last = useRef({ count: 0, top: 0 });
  const messages = useStore(assistant, (state) => state.messages);
  useEffect(() => {
    const scroller = scrollableAncestor(end.current);
    const { count, top } = last.current;
    if (messages.length === count && scroller && scroller.scrollTop < top) return;
    end.current!.scrollIntoView({ block: 'end' });
    last.current = { count: messages.length, top: scroller?.scrollTop ?? 0 };
  }, [messages]);
  return <div ref={end} />;
}
