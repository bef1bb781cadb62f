/*
 * Shows the computer of the built-in browser in one line, with its name, an online mark and the
 * grip for dragging. Without such a computer it renders nothing.
 */
import { useContext } from 'react';

import { browserComputerLine } from '@velmora/core/ai-agent/built-in-browser/browser-words';
import { useBrowserComputer } from '@velmora/hooks/ai-agent/built-in-browser/use-browser-computer';
import { SidePanelPartContext } from '@velmora/hooks/ai-agent/chat/side-panel/side-panel-part-context';
import { Card } from '@velmora/ui/card/card';

import { OnlineMark } from './online-mark';

/** This part has one line and no title, so it can be dragged but not folded. */
export function AiBrowserComputer() {
  const computer = useBrowserComputer();
  // The grip comes from the surrounding Side Panel part through context. Outside such a part the
  // line still works, just without a grip.
  const place = useContext(SidePanelPartContext);
  if (!computer) return null;

  return (
    <Card data-test="browser-computer" className="flex min-h-10 items-center gap-2 py-0 pr-2 pl-3">
      <span data-test="browser-computer-name" className="truncate">
        {browserComputerLine(computer.name)}
      </span>
      <OnlineMark reportedAt={computer.reportedAt} testId="browser-computer-online" />
      <span className="ml-auto flex">{place?.grip}</span>
    </Card>
  );
}
