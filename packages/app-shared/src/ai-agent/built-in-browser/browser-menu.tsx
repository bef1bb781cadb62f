/*
 * Shows a popover behind a globe button whose content depends on which computer has the browser
 * and on whether Chrome is there. The computer choice comes first. Only when it is `here` and the
 * menu is open does `useAvailability` ask the browser, and its answer leads to the spinner, the
 * download link or the actions. The typed website and the question about clearing the profile are
 * kept in `BrowserMenu` itself, above the popover, so they do not depend on the popover's content
 * staying mounted.
 */
import { useEffect, useState } from 'react';

import {
  BROWSER_MENU_WORDS,
  CHROME_DOWNLOAD_ADDRESS,
} from '@velmora/core/ai-agent/built-in-browser/browser-words';
import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';
import { useBrowserComputerChoice } from '@velmora/hooks/ai-agent/built-in-browser/use-browser-computer-choice';
import { useConversationTabs } from '@velmora/hooks/ai-agent/built-in-browser/use-conversation-tabs';
import { useOptionalThisComputer } from '@velmora/hooks/platform/platform-context';
import { Button } from '@velmora/ui/button/button';
import { IconButton } from '@velmora/ui/button/icon-button';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { Spinner } from '@velmora/ui/status/spinner';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

import { ConversationIcon } from '../../conversation/conversation-icon';
import { BrowserMenuActions } from './browser-menu-actions';
import { BrowserMenuComputerChoice } from './browser-menu-computer-choice';
import { ClearProfileQuestion } from './clear-profile-question';

export interface BrowserMenuProps {
  conversationId: string;
  builtInBrowser: BuiltInBrowser;
}

/**
 * The globe button in the header of a Task Conversation. Use the conversation's id as its key. Otherwise an open menu
 * would keep the website that was typed for another conversation, and its error message.
 */
export function BrowserMenu({ conversationId, builtInBrowser }: BrowserMenuProps) {
  const [open, setOpen] = useState(false);
  // Separate from `open`, and the question is rendered beside the popover rather than in it, so
  // closing the menu does not take the question away.
  const [asking, setAsking] = useState(false);
  // Stored here, because a press beside the menu closes it.
  const [website, typeWebsite] = useState('');
  const computer = useBrowserComputerChoice(useOptionalThisComputer());
  const tabs = useConversationTabs(builtInBrowser, conversationId);
  // With the menu closed, or with the browser on another computer, the second argument is false
  // and Chrome is not looked for.
  const availability = useAvailability(builtInBrowser, open && computer.place === 'here');

  function content() {
    // This check has to precede the one for `availability === null`. Availability is not asked for
    // unless the place is `here`, so on a computer without the browser it could stay null, and the
    // spinner would hide the choice for good.
    if (computer.place === 'none' || computer.place === 'elsewhere')
      return <BrowserMenuComputerChoice computer={computer} />;
    if (computer.place === 'loading' || availability === null) return <Loading />;
    if (availability === 'no_chrome') return <NoChrome />;

    return (
      <BrowserMenuActions
        conversationId={conversationId}
        builtInBrowser={builtInBrowser}
        tabs={tabs ?? []}
        typedWebsite={{ text: website, onType: typeWebsite }}
        onClose={() => setOpen(false)}
        onClearProfile={() => setAsking(true)}
      />
    );
  }

  return (
    <>
      <Tooltip content={open ? null : BROWSER_MENU_WORDS.button}>
        <span className="inline-flex">
          <PopoverPanel
            open={open}
            onOpenChange={setOpen}
            side="bottom"
            align="end"
            sideOffset={6}
            collisionPadding={8}
            testId="browser-menu"
            className="max-h-(--radix-popover-content-available-height) w-80 overflow-y-auto"
            trigger={
              <IconButton
                label={BROWSER_MENU_WORDS.button}
                aria-pressed={open}
                data-test="browser-menu-toggle"
              >
                <ConversationIcon name="globe" />
              </IconButton>
            }
          >
            {content()}
          </PopoverPanel>
        </span>
      </Tooltip>
      {asking && <ClearProfileQuestion builtInBrowser={builtInBrowser} onClose={() => setAsking(false)} />}
    </>
  );
}

/**
 * Checks again each time the menu opens, because Chrome may have been installed since. Meanwhile the last result is
 * shown.
 */
function useAvailability(builtInBrowser: BuiltInBrowser, isAsked: boolean) {
  const [availability, setAvailability] = useState<'ready' | 'no_chrome' | null>(null);

  useEffect(() => {
    // Returning early leaves the state alone, so the answer of an earlier opening is still there
    // at the next one.
    if (!isAsked) return undefined;
    let isCurrent = true;

    // The `catch` stands before the `then`, so a failed check counts as `ready` and the actions
    // are shown. Without it, a failure at the first opening would leave the spinner turning.
    void builtInBrowser
      .available()
      .catch(() => 'ready' as const)
      .then((answer) => isCurrent && setAvailability(answer));
    return () => {
      // An answer that arrives after the menu has closed, or after a newer check has begun, is
      // dropped. Otherwise a slow old answer could overwrite a newer one.
      isCurrent = false;
    };
  }, [builtInBrowser, isAsked]);

  return availability;
}

function Loading() {
  return (
    <div role="status" aria-label="載入中" className="flex justify-center p-6">
      <Spinner size="5" tone="quiet" />
    </div>
  );
}

function NoChrome() {
  return (
    <div className="flex flex-col gap-3 p-3">
      <p data-test="browser-menu-message">{BROWSER_MENU_WORDS.noChrome}</p>
      <Button asChild variant="outline">
        <a
          href={CHROME_DOWNLOAD_ADDRESS}
          target="_blank"
          rel="noopener noreferrer"
          data-test="browser-menu-get-chrome"
        >
          {BROWSER_MENU_WORDS.getChrome}
        </a>
      </Button>
    </div>
  );
}
