export { SEEDED_MCP_SERVERS } from '../../../../practice-site/src/features/mcp-servers/seeded-servers';
