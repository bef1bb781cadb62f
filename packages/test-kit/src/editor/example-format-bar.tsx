/*
 * Joins an editor to a tool bar drawn outside it. The editor reports its bar states through
 * `bar.host`, the store keeps them, and the newest one is drawn as buttons. A click travels back
 * through `bar.press` with the mode of the state on screen.
 */
import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import { keepFocus } from '@velmora/app-shared/editor/keep-focus';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { useState } from 'react';
import { useStore } from 'zustand';
import { exampleAdapter } from './example-adapter';
import { SHORT_BODY } from './example-bodies';
import { createHandFormatBar } from './hand-format-bar';

/** An editor whose host draws the tool bar, as a phone would above its keyboard. */
export function ExampleFormatBar() {
  // React calls the factory once per mount; a new bar on each render would lose the recorded
  // states.
  const [bar] = useState(createHandFormatBar);
  // Before the first report this is undefined, and a reported null also draws no buttons.
  const shown = useStore(bar.shown, (states) => states.at(-1));
  return (
    <div className="w-full">
      <ContentEditor editable adapter={exampleAdapter} content={SHORT_BODY} host={{ formatBar: bar.host }} />
      <div className="flex min-h-10 flex-wrap gap-0.5 rounded-md bg-surface p-1.5" onMouseDown={keepFocus}>
        {shown?.buttons.map(({ key, label, icon, lit, danger }) => (
          <IconButton
            key={key}
            label={label}
            aria-pressed={lit}
            tone={danger ? 'danger' : 'plain'}
            onClick={() => bar.press(shown.mode, key)}
          >
            <Icon name={icon} />
          </IconButton>
        ))}
      </div>
    </div>
  );
}
