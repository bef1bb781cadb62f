import { cn } from '@velmora/core/look/cn';
import { CONVERSATION_STATUSES } from '@velmora/core/conversation/list/conversation-list';
import { useAiConversationList } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import { useRef, useState, type KeyboardEvent } from 'react';

const loadChoiceMenu = () => import('@velmora/ui/menu/choice-menu');

export function AiConversationFilters() {
  const search = useAiConversationList((list) => list.search);
  const setSearch = useAiConversationList((list) => list.setSearch);
  const box = useRef<HTMLInputElement>(null);

  function clear(): void {
    setSearch('');
    box.current?.focus();
  }

  return (
    <div className="flex items-center gap-2">
      <div className="relative flex min-w-0 grow items-center">
        <Icon name="search" className="pointer-events-none absolute left-2.5 text-muted" />
        <TextInput
          ref={box}
          aria-label="搜尋對話"
          enterKeyHint="search"
          placeholder="搜尋對話..."
          className="w-full px-8"
          value={search}
          onChange={(words) => setSearch(String(words))}
        />
        {search !== '' && (
          <IconButton label="清除搜尋" className="absolute right-0.75" onClick={clear}>
            <Icon name="x" />
          </IconButton>
        )}
      </div>
      <StatusFilter />
    </div>
  );
}

function StatusFilter() {
  const status = useAiConversationList((list) => list.status);
  const setStatus = useAiConversationList((list) => list.setStatus);
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const menu = useLatePart(loadChoiceMenu, isOpen, () => setOpen(false));

  function openWithArrow(event: KeyboardEvent): void {
    if (event.key !== 'ArrowDown') return;
    event.preventDefault();
    setOpen(true);
  }

  return (
    <>
      <Tooltip content={isOpen ? null : '篩選對話'}>
        <button
          ref={button}
          type="button"
          aria-label="篩選對話"
          aria-haspopup="menu"
          aria-expanded={isOpen}
          className={cn(
            'flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md text-base transition-colors',
            status === 'archived' ? 'bg-warning-wash text-warning-ink' : 'text-muted hover:bg-surface-hover',
          )}
          onClick={() => setOpen(!isOpen)}
          onKeyDown={openWithArrow}
        >
          <Icon name="filter" />
        </button>
      </Tooltip>
      {menu && (
        <menu.ChoiceMenuOfButton
          label="篩選對話"
          button={button}
          open={isOpen}
          onOpenChange={setOpen}
          value={status}
          choices={CONVERSATION_STATUSES}
          onValueChange={setStatus}
        />
      )}
    </>
  );
}
