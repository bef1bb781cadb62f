import { useAskThenGo } from '@velmora/app-shared/address/use-ask-then-go';
import { cn } from '@velmora/core/look/cn';
import {
  PANEL_TITLE_CLASS,
  PANEL_TITLE_CRUMB_CLASS,
  PANEL_TITLE_SEPARATOR,
} from '@velmora/core/layout/tab-rail-look';
import { settingsPath, type SettingsTab, settingsTabLabel } from '@velmora/core/settings/settings-tabs';
import type { MouseEvent } from 'react';

/** The heading of a screen within a tab. The tab's name is a link to its list. */
export function PanelCrumbs({ tab, view }: { tab: SettingsTab; view: string | undefined }) {
  return (
    <h1 className={PANEL_TITLE_CLASS}>
      {/* The padding leaves room for the focus ring of the link. */}
      <span className="-m-1 line-clamp-2 p-1 wrap-anywhere">
        <Crumb to={settingsPath(tab)} label={settingsTabLabel(tab)} />
        {view !== undefined && PANEL_TITLE_SEPARATOR + view}
      </span>
    </h1>
  );
}

function Crumb({ to, label }: { to: string; label: string }) {
  const askThenGo = useAskThenGo();

  function follow(event: MouseEvent): void {
    // With one of these keys, the browser opens a new window.
    if (event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    void askThenGo(to);
  }

  return (
    <a href={to} onClick={follow} className={cn('inline-block', PANEL_TITLE_CRUMB_CLASS)}>
      {label}
    </a>
  );
}
