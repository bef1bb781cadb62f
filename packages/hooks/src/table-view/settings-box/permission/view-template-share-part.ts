/*
 * Keeps the unsaved choice of whether a view is shared as a template, and turns it into a part of
 * the save. The choice is held apart from the view and compared with the live view whenever the
 * dialog asks. The panel gets its switch from `switchOf`, which combines the same choice with what
 * the view allows.
 */
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import {
  VIEW_TEMPLATE_NEEDS_FIELD_EDIT,
  viewTemplateSwitchNote,
} from '@velmora/core/table-view/view-share-words';
import type { TemplateNumbers } from '@velmora/core/template/template-records';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BoxPart } from '../box-part';
import type { ReadableStore, ViewBoxLive } from '../view-box-basis';

/** The new value of the switch. Null if the person has not changed it. */
export interface TemplateShareTurn {
  on: boolean | null;
}

export interface ViewTemplateSwitch {
  on: boolean;
  mayChange: boolean;
  note: string;
  /** Why the owner of the view may not turn it on, or null. */
  refusal: string | null;
  numbers: TemplateNumbers | null;
}

/** 作為範本分享 in the settings of a view. */
export interface ViewTemplateSharePart extends BoxPart {
  turned: StoreApi<TemplateShareTurn>;
  turn(on: boolean): void;
  switchOf(view: TableView, turnedOn: boolean | null): ViewTemplateSwitch;
  shown(live: ViewBoxLive): boolean;
  write(body: ViewBody): void;
}

export function createViewTemplateSharePart({
  live,
  word,
}: {
  live: ReadableStore<ViewBoxLive>;
  /** The name of the kind of view. */
  word: string;
}): ViewTemplateSharePart {
  const turned = createStore<TemplateShareTurn>(() => ({ on: null }));
  // A new view is still null here, so its switch cannot be turned.
  const mayShare = () => live.getState().view?.can_share ?? false;
  const isDirty = () => {
    const { view } = live.getState();
    const { on } = turned.getState();
    // If the view is not shared, turning the switch on makes this dirty, and turning it off again
    // makes it clean. After a save the live view has the same value as the choice, so nothing
    // needs to be reset. A choice is also not counted once the view may no longer be shared.
    return on !== null && mayShare() && on !== view?.shared_as_template;
  };
  // The `!` holds because `isDirty` is false while `on` is null.
  const piece = (): ViewBody => (isDirty() ? { shared_as_template: turned.getState().on! } : {});

  return {
    turned,
    turn(on) {
      if (mayShare()) turned.setState({ on });
    },
    // Uses only its arguments, so the caller must pass the current value of `turned`.
    switchOf(view, turnedOn) {
      const { can_share: mayChange, shared_as_template: isShared } = view;
      // The refusal is meant for the person's own editable view. For other views, and for one that
      // is already shared, there is none, even if the switch cannot be changed.
      const isOwn = view.is_mine && !view.read_only;
      return {
        on: mayChange && turnedOn !== null ? turnedOn : isShared,
        mayChange,
        note: viewTemplateSwitchNote(word),
        refusal: isOwn && !mayChange && !isShared ? VIEW_TEMPLATE_NEEDS_FIELD_EDIT : null,
        numbers: view.template_numbers,
      };
    },
    stores: [turned],
    piece,
    dirty: isDirty,
    blocker: () => null,
    editable: mayShare,
    shown: ({ view }) => view !== null,
    write: (body) => void Object.assign(body, piece()),
  };
}
