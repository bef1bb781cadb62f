/*
 * Turns a favourite id, or null for none, into a string that a select can hold, and turns the
 * picked string back.
 */
import { batchFavoriteChoices } from '@velmora/core/media-editor/asset/asset-filter';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';

/** The value of 未分類 in a select. No favourite has this id. */
const UNCATEGORIZED = 'uncategorized';

export const favoritePickOf = (favoriteId: string | null): string => favoriteId ?? UNCATEGORIZED;

export const favoritePickOptions = (favorites: readonly Pick<Favorite, 'id' | 'name'>[]) =>
  batchFavoriteChoices(favorites).map(({ favoriteId, label }) => ({
    value: favoritePickOf(favoriteId),
    label,
  }));

/**
 * The inverse of favoritePickOf: 'uncategorized' gives null, and 'f3' stays 'f3'.
 */
export const favoriteOfPick = (pick: string): string | null => (pick === UNCATEGORIZED ? null : pick);
