// Answers a question in everyday Japanese or English with the files that fit it.
import type { AiChatReply, AiFilterContext } from '../../../bridge/contract/aiHelper.ts';
import { type Page, sendTo } from '../../../bridge/main/index.ts';
import { asObject } from '../../../common/base/json.ts';
import { isMacOSTahoeOrLater } from '../../helperBridge/index.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { getSearchVocabulary, getUnanalyzedWithThumbs, getVisionTagsWithCounts } from '../../store/index.ts';
import { sendAICommand } from '../aiBridge.ts';
import { analyzeFile } from '../analyzeFile.ts';
import {
  type AiSearchConditions,
  asksAboutContent,
  correctConditions,
  extractSimpleMetadataConditions,
  hasConditions,
  searchConditions,
} from './conditions.ts';
import { findClips } from './findClips.ts';

const CHAT_RESET_TIMEOUT_MS = 5000;
const CHAT_TIMEOUT_MS = 15_000;
const MATCH_TAGS_TIMEOUT_MS = 15_000;

interface Search {
  page: Page;
  question: string;
  filterContext: AiFilterContext;
  signal: AbortSignal;
}

type Reply = AiChatReply | { type: string };

let latest = new AbortController();

export const cancelSearch = () => latest.abort();

/** Cancels the search before it. Never rejects. */
export async function searchClips(
  page: Page,
  question: string,
  filterContext: AiFilterContext,
): Promise<Reply> {
  if (!isMacOSTahoeOrLater()) return { type: 'error', text: getCurrentMainMessages().ai.helperNotRunning };
  cancelSearch();
  latest = new AbortController();
  const search = { page, question, filterContext, signal: latest.signal };
  try {
    const simple = extractSimpleMetadataConditions(question, getSearchVocabulary);
    return simple ? buildSearchResponse(search, simple) : await searchWithHelper(search);
  } catch (error) {
    return search.signal.aborted ? { type: 'cancelled' } : { type: 'error', text: `AI error: ${error}` };
  }
}

async function searchWithHelper(search: Search): Promise<Reply> {
  const { question, filterContext } = search;
  await ask(search, 'chat-reset', {}, CHAT_RESET_TIMEOUT_MS);
  const reply = await ask(search, 'chat-send', { message: question, filterContext }, CHAT_TIMEOUT_MS);
  if (typeof reply?.type !== 'string') throw new Error('The helper gave no answer');
  if (reply.type !== 'search_conditions') return { ...reply, type: reply.type };

  const conditions = correctConditions(searchConditions.normalize(reply), question);
  if (asksAboutContent(conditions)) await analyzeRemainingFiles(search);
  const matchedTags = conditions.hasSceneQuery ? await matchTags(search) : [];
  return buildSearchResponse(search, matchedTags.length > 0 ? { ...conditions, matchedTags } : conditions);
}

async function ask({ signal }: Search, command: string, params: object, timeoutMs: number) {
  const answer = await sendAICommand(command, params, timeoutMs);
  signal.throwIfAborted();
  return asObject(answer);
}

async function analyzeRemainingFiles({ page, signal }: Search): Promise<void> {
  const files = getUnanalyzedWithThumbs();
  if (files.length === 0) return;
  const status = getCurrentMainMessages().ai.analysisProgress({ count: files.length });
  sendTo(page, 'onAIAnalysisProgress', { filePath: '', remaining: files.length, status });
  for (const file of files) {
    await analyzeFile(file, signal);
    signal.throwIfAborted();
  }
}

/** The vision tags of the library that fit the question. */
async function matchTags(search: Search): Promise<readonly string[]> {
  const tags = getVisionTagsWithCounts().map(({ tag }) => tag);
  if (tags.length === 0) return [];
  const answer = await ask(search, 'match-tags', { query: search.question, tags }, MATCH_TAGS_TIMEOUT_MS);
  return searchConditions.normalize(answer).matchedTags;
}

function buildSearchResponse(
  { question, filterContext }: Search,
  conditions: AiSearchConditions,
): AiChatReply {
  const { searchConditionsHint, noClipsFound, clipsFound } = getCurrentMainMessages().ai;
  if (!hasConditions(conditions)) return { type: 'response', text: searchConditionsHint };
  const found = findClips(conditions, filterContext);
  if (found.length === 0) return { type: 'response', text: `${question}\n${noClipsFound}` };
  return {
    type: 'response',
    text: `${question}\n${clipsFound({ count: found.length })}`,
    clipCount: found.length,
    clipPaths: found.slice(0, conditions.limit || undefined),
  };
}
