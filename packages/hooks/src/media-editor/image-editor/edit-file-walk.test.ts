import { EDIT_FILES_PATH } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { IMAGE_EDITOR_DRAFT_KEY } from '@velmora/core/media-editor/image-editor-draft';
import { openDesignWindow } from '@velmora/test-kit/media-editor/design-window';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { openPictureInEditor } from './open-picture';

const STEPS = 90;

/**
 * A person draws, opens designs, uses undo and closes the window, while the site sometimes fails. Each layer must still
 * be on the canvas, on the device or on the site, unless the person undid it or agreed to lose it.
 */
test.each([1, 24, 29, 35])('random steps never lose work on a design (%i)', async (seed) => {
  const random = seededNumbers(seed);
  const { site, http } = await openSite({ seeds: ['designs'] });
  const { expectError } = watchConsoleErrors();
  const storage = new Map<string, string>();
  const drawn = new Set<string>();
  const log: string[] = [];
  /** False while the next start may show another version than the editor does now. */
  let isVersionKnown = true;

  const leave = () => {
    const leaves = random(2) === 0;
    log.push(`asked: ${leaves}`);
    if (leaves) giveUp(editor.shown());
    return leaves;
  };
  const giveUp = (ids: readonly string[]) => ids.forEach((id) => drawn.delete(id));
  let window = openDesignWindow({ http, storage, leave });
  let editor = window.openEditor();

  const answerQuestion = () => {
    const question = editor.state().draftQuestion;
    if (!question) return;
    const keepsDraft = random(4) > 0;
    log.push(`question: ${keepsDraft}`);
    if (keepsDraft) return editor.persistence.keepDraftEdit();
    giveUp((question.draft ?? editor.state().snapshot()).layers.map(({ id }) => id));
    editor.persistence.keepSiteVersion();
    isVersionKnown = false;
  };
  const opened = async () => {
    while (!editor.state().isInitialized) await window.finish(new Promise(setImmediate));
    answerQuestion();
  };
  /** Sometimes draws while the work is in progress. */
  const during = async (work: Promise<boolean>) => {
    let hasEnded = false;
    const ended = work.finally(() => (hasEnded = true));
    if (random(2)) draw();
    while (!hasEnded) {
      await window.timers.pass(100);
      await new Promise(setImmediate);
      answerQuestion();
    }
    return ended;
  };
  const draw = () => {
    const id = `layer-${log.push('draw')}`;
    editor.draw(id);
    drawn.add(id);
  };

  const acts: Record<string, () => unknown> = {
    draw,
    // Listed twice, so that drawing is the most frequent step.
    drawAgain: draw,
    pause: () => window.timers.pass(200 + random(1200)),
    settle: () => window.settle(),
    disturb() {
      const faults = [{ answer: { status: 503 } }, { cut: true }, { loseResponse: true }];
      site.disturb({ path: `${EDIT_FILES_PATH}*`, times: 1 + random(3), ...faults[random(3)] });
    },
    async open() {
      const designs = site.tables.designs.all();
      if (await during(editor.list.getState().open(designs[random(designs.length)]!.id)))
        isVersionKnown = true;
    },
    make: () => during(editor.list.getState().createAndOpen('新的設計')),
    picture: () =>
      during(
        openPictureInEditor(editor.opening, { url: '/p.png', width: 640, height: 480, zoom: 80 }).catch(
          () => false,
        ),
      ),
    async version() {
      const { versions } = editor.state();
      if (versions.length === 0) return;
      isVersionKnown = await during(
        editor.persistence.switchToVersion(versions[random(versions.length)]!.id),
      );
    },
    async undo() {
      // After this pause, the last change can be undone as one step.
      await window.timers.pass(500);
      const before = editor.shown();
      const isInSteps = editor.history.getState().at > 0;
      await window.finish(editor.history.getState().undo());
      // After the last undo step, undo shows earlier versions of the design. No layer is lost then, because the site
      // has all versions, but the next start may show another version.
      if (isInSteps) giveUp(before.filter((id) => !editor.shown().includes(id)));
      else isVersionKnown = false;
    },
    redo: () => window.finish(editor.history.getState().redo()),
    async otherTab() {
      editor.leaveTab();
      editor = window.openEditor();
      await opened();
    },
    async newStart() {
      const shown = editor.shown();
      expect(window.close(editor)).toBe(true);
      window = openDesignWindow({ http, storage, leave });
      editor = window.openEditor();
      await opened();
      if (isVersionKnown) expect(editor.shown(), log.join('\n')).toEqual(shown);
      isVersionKnown = true;
    },
  };

  const idsOnSite = () =>
    site.tables.designVersions
      .all()
      .flatMap(({ designId, data }) => data.layers.map(({ id }) => ({ id, designId })));
  const names = Object.keys(acts);
  await opened();
  for (let step = 0; step < STEPS; step += 1) {
    const name = names[random(names.length)]!;
    log.push(name);
    await acts[name]!();
    answerQuestion();

    const onSite = idsOnSite();
    const held = new Set([...editor.shown(), ...onSite.map(({ id }) => id)]);
    const draft = storage.get(IMAGE_EDITOR_DRAFT_KEY) ?? '';
    const lost = [...drawn].filter((id) => !held.has(id) && !draft.includes(`"${id}"`));
    expect(lost, log.join('\n')).toEqual([]);
    const homes = new Map<string, string>();
    for (const { id, designId } of onSite) {
      if (!id.startsWith('layer-')) continue;
      expect(homes.get(id) ?? designId, `${id} is in two designs\n${log.join('\n')}`).toBe(designId);
      homes.set(id, designId);
    }
  }
  await expectError(/^Failed to /);
});
