import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { lastAct } from '@velmora/core/web/press/at-press';
import { runButtonOf } from '@velmora/core/workflow/run/run-button';
import { showsStopButton } from '@velmora/core/workflow/run/run-status';
import { useGraph, useNodeTypeLookup } from '@velmora/hooks/workflow/graph/use-graph';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { Button, buttonClass } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useJustShown } from '@velmora/ui/button/use-just-shown';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { type FocusEvent, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowRun } from '../contexts/run-context';
import { useOverwriteMark } from '../contexts/use-overwrite-mark';

const RUN = '執行';
const RUN_WORDS = (
  <>
    <Icon name="play" />
    {RUN}
  </>
);

/** The button 「執行」, which is 「停止」 during a run. */
export function RunButton() {
  const editor = useEditorStore();
  const { runState, flows } = useWorkflowRun();
  const graph = useGraph(editor.getState().graph, (state) => state.graph);
  const typeOf = useNodeTypeLookup(editor);
  const mayEdit = useStore(editor, ({ workflow }) => workflow?.may_edit === true);
  const isGoing = useRunState(runState, ({ run }) => run !== null && showsStopButton(run));
  const stopAsked = useRunState(runState, (state) => state.stopAsked);
  const mark = useOverwriteMark('run');
  const isStopShown = useJustShown(isGoing);
  const keepsFocus = useFocusOfReplaced(isStopShown);

  const start = runButtonOf(graph, typeOf, mayEdit);
  if (start.kind === 'none') return null;
  // The two buttons have different keys, so that the second click of a double click on one does not press the other.
  if (isStopShown) {
    return (
      <Button
        key="stop"
        {...keepsFocus}
        variant="outline"
        disabled={stopAsked || !isGoing}
        onClick={() => void flows.stopRun()}
      >
        <Icon name="x" />
        {stopAsked ? '取消中…' : '停止'}
      </Button>
    );
  }
  if (start.kind === 'pick') {
    return (
      <TriggerMenu names={start.triggerNodes} onPick={(triggerNode) => void flows.runWorkflow(triggerNode)} />
    );
  }
  return (
    <Button
      key="run"
      {...mark}
      {...keepsFocus}
      variant="run"
      onClick={() => void flows.runWorkflow(start.triggerNode)}
    >
      {RUN_WORDS}
    </Button>
  );
}

/** For two buttons that replace each other when `which` changes. The new one gets the focus that the old one had. */
function useFocusOfReplaced(which: unknown) {
  const ref = useRef<HTMLButtonElement>(null);
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    // The space bar must not press the button after the person has pressed something else, such as the canvas.
    const { isKey, subject } = lastAct();
    const hasGoneOn = !isKey && subject?.isConnected === true;
    if (hadFocus.current && !hasGoneOn && !focusIsHeld()) ref.current?.focus({ preventScroll: true });
  }, [which]);
  return {
    ref,
    onFocus: () => void (hadFocus.current = true),
    // A button also loses the focus when it is disabled.
    onBlur: ({ currentTarget }: FocusEvent<HTMLButtonElement>) =>
      void (hadFocus.current = currentTarget.disabled),
  };
}

function TriggerMenu({ names, onPick }: { names: readonly string[]; onPick: (name: string) => void }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <ActionMenu
      open={isOpen}
      onOpenChange={setOpen}
      trigger={RUN_WORDS}
      triggerLabel={RUN}
      triggerClassName={buttonClass('run')}
      labelShown
      rows={[
        { key: 'heading', label: '從哪個觸發節點開始', heading: true },
        ...names.map((name) => ({ key: `trigger-${name}`, label: name, run: () => onPick(name) })),
      ]}
    />
  );
}
