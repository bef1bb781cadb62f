/*
 * Renders the menu for a browser that runs on this computer: its window, a website to sign in to,
 * its open tabs, the site settings and clearing the profile. Most items close the menu and then
 * act through `builtInBrowser`, the router or the caller. The sign-in row closes it only when it
 * reports that the website was opened.
 */
import type { ComponentProps } from 'react';
import { useNavigate } from 'react-router';

import { BROWSER_MENU_WORDS } from '@velmora/core/ai-agent/built-in-browser/browser-words';
import { cn } from '@velmora/core/look/cn';
import type { BrowserTab } from '@velmora/core/platform/browser-tabs-state';
import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';
import { settingsPath } from '@velmora/core/settings/settings-tabs';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { tellBrowser } from '@velmora/hooks/ai-agent/built-in-browser/tell-browser';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

import { SignInRow, type SignInRowProps } from './sign-in-row';

export interface BrowserMenuActionsProps {
  conversationId: string;
  builtInBrowser: BuiltInBrowser;
  /**
   * With an empty list the whole tab section is left out.
   */
  tabs: readonly BrowserTab[];
  /**
   * The caller holds the typed text, so it does not depend on this menu staying mounted.
   */
  typedWebsite: Pick<SignInRowProps, 'text' | 'onType'>;
  onClose(): void;
  /**
   * The menu only passes the wish on, after `onClose` has run. The clearing itself is up to the
   * caller.
   */
  onClearProfile(): void;
}

/** Chrome names neither a title nor an address for a tab whose first page has not arrived, or whose page hangs. */
const EMPTY_PAGE = 'about:blank';

/** The menu items on the computer that runs the conversation's browser. None of them needs the site. */
export function BrowserMenuActions({
  conversationId,
  builtInBrowser,
  tabs,
  typedWebsite,
  onClose,
  onClearProfile,
}: BrowserMenuActionsProps) {
  const navigate = useNavigate();
  // Returns a click handler instead of acting, so it can be called while rendering. The click
  // event is not passed on to `act`.
  const closing = (act: () => void) => () => {
    onClose();
    act();
  };
  // `focus()` names no tab and serves the window button, while `focus(id)` asks for one tab.
  const focus = (tabId?: string) => closing(() => tellBrowser(builtInBrowser.focus(conversationId, tabId)));

  // Tab labels fall back with `||`, so an empty title counts as none: title "" with a url shows
  // the url, and two empty values show "about:blank".
  return (
    <div className="divide-y divide-line">
      <div className="grid p-3">
        <Button data-test="browser-menu-open-window" onClick={focus()}>
          {BROWSER_MENU_WORDS.openWindow}
        </Button>
      </div>
      <SignInRow
        {...typedWebsite}
        onSignIn={(url) => builtInBrowser.openWebsite(conversationId, url)}
        onOpened={onClose}
      />
      {tabs.length > 0 && (
        <div className="p-1">
          {tabs.map(({ id, title, url }) => (
            <MenuRow key={id} icon="globe" data-test="browser-menu-tab" onClick={focus(id)}>
              {toVisibleText(title || url || EMPTY_PAGE)}
            </MenuRow>
          ))}
        </div>
      )}
      <div className="p-1">
        <MenuRow
          icon="settings"
          data-test="browser-menu-manage-sites"
          onClick={closing(() => void navigate(settingsPath('browser')))}
        >
          {BROWSER_MENU_WORDS.manageSites}
        </MenuRow>
        <MenuRow icon="trash" danger data-test="browser-menu-clear-profile" onClick={closing(onClearProfile)}>
          {BROWSER_MENU_WORDS.clearProfile}
        </MenuRow>
      </div>
    </div>
  );
}

function MenuRow({
  icon,
  danger,
  children,
  ...rest
}: ComponentProps<'button'> & { icon: string; danger?: boolean }) {
  // `type` and `className` come after the spread, so a caller cannot replace them, and a
  // `className` that is passed in has no effect.
  return (
    <button
      {...rest}
      type="button"
      className={cn(
        'flex h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 -outline-offset-2 transition-colors',
        danger ? 'text-danger-ink hover:bg-danger-wash' : 'hover:bg-surface-hover',
      )}
    >
      <Icon name={icon} className={cn('shrink-0', !danger && 'text-muted')} />
      <span className="truncate">{children}</span>
    </button>
  );
}
