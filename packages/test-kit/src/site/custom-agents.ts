export { SEEDED_CUSTOM_AGENTS } from '../../../../practice-site/src/features/ai-agent/settings/agents/seeded-agents';
