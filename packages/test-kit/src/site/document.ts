// Imported for its types only: the feature declares the name of its seed.
import type {} from '../../../../practice-site/src/features/document/feature';

export { SEEDED_PAGES } from '../../../../practice-site/src/features/document/seed/seeded-pages';
