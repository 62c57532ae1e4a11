/*
 * Gives lookRules.mjs the type of an ESLint plugin for importers.
 */
import type { ESLint } from 'eslint';

declare const look: ESLint.Plugin;
export default look;
