export { SEEDED_PAGES } from '../../../../practice-site/src/features/document/seed/seeded-pages';
