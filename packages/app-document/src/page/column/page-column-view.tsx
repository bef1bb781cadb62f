import type { Read } from '@velmora/core/async/read';
import { cn } from '@velmora/core/look/cn';
import { NotRead } from '@velmora/ui/status/not-read';
import type { MouseEvent } from 'react';
import { PageBody } from '../body/page-body';
import { GUTTER_PADDING, PageTitleBox } from './page-title-box';
import type { PageColumn } from './use-page-column';

export interface PageColumnViewProps {
  view: PageColumn['view'];
  /** Why the site has refused to create the page. */
  notCreated: Read<never> | null;
  wideMode: boolean;
  smallText: boolean;
}

export function PageColumnView({ view, notCreated, wideMode, smallText }: PageColumnViewProps) {
  const { pageTitle, titleInput, keys } = view.titleBox;
  return (
    <div
      data-test="page-column"
      className="flex grow flex-col pt-8 pr-8 pb-24 lg:pt-12 lg:pr-16 lg:pl-4"
      onMouseDown={(event) => onBlankAreaMouseDown(event, view)}
    >
      {/* This is only as wide as the body. In the free space beside it, dragging selects blocks, and tables have
          their buttons. */}
      <div className={cn('flex w-full grow flex-col', !wideMode && 'mx-auto max-w-212')}>
        <PageTitleBox
          mode={view.mode}
          title={view.title}
          readOnly={view.isCutOff}
          pageTitle={pageTitle}
          keys={keys}
          inputRef={titleInput}
          autofocus={view.autofocusTitle}
          onFocused={view.onTitleFocused}
        />
        {(notCreated || view.saveError) && (
          // This is in the gap below the title, so that the text does not move during typing. On a long page, it stays
          // visible below the toolbar.
          <div
            role="status"
            className={cn('sticky top-12 z-10 -mt-4 bg-surface-3 text-xs text-warning-ink', GUTTER_PADDING)}
          >
            {notCreated ? <NotRead read={notCreated} reading={null} /> : view.saveError}
          </div>
        )}
        <div className="contents" data-body-reading={view.isUnread ? !view.isReadRefused : undefined}>
          <PageBody
            parts={view.parts}
            buildFailed={view.buildFailed}
            editable={view.editable}
            smallText={smallText}
            adapter={view.adapter}
            rootRef={view.rootRef}
            keydownHook={keys.onHostKeydown}
            extraSlashItems={view.slashItems}
            onReady={view.onReady}
            onDocChanged={view.onDocChanged}
          />
        </div>
      </div>
    </div>
  );
}

/** A press in the space below the body puts the caret at its end. */
function onBlankAreaMouseDown(event: MouseEvent, { editable, rootRef, focusEnd }: PageColumn['view']): void {
  if (!editable || !rootRef.current || !opensEditorAtEnd(event, rootRef.current)) return;
  event.preventDefault();
  focusEnd();
}

const opensEditorAtEnd = ({ button, target, currentTarget, clientY }: MouseEvent, root: HTMLElement) =>
  button === 0 && target === currentTarget && clientY > root.getBoundingClientRect().bottom;
