export { SEEDED_WORKFLOWS } from '../../../../practice-site/src/features/workflow/seed/seeded-workflows';
