/*
 * Fetches one page of the signed-in user's uploads and keeps it with its loading and failure
 * state. Status, page and quietness travel together in one `question` object. The returned actions
 * replace that object, and the effect answers each new one with a request. A reply to a question
 * that has since been replaced is dropped, so a slow answer can't overwrite a newer one.
 */
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import {
  getNetWorkMaterials,
  type NetworkMaterialRecord,
  type PageParams,
  type RecordPage,
  SessionEnded,
} from '@/apis/service';
import { NetWorkMaterialStatus } from '@/data/materials';
import { appToast } from '@/locales/appToast';
import { useUserStore } from '@/store/user';

interface Question {
  /** Nobody has asked for it just now. */
  isQuiet?: boolean;
  status: NetWorkMaterialStatus;
  pageParams: PageParams;
}

const nothing: RecordPage<NetworkMaterialRecord> = { records: [], total: 0 };

/** What the user submitted, one status and one page at a time. */
export function useUploads() {
  const isLogin = useUserStore((user) => user.isLogin);
  const userId = useUserStore((user) => user.userInfo.id);
  /** Whoever has just submitted something comes to see that. */
  const { status } = (useLocation().state ?? {}) as Partial<Question>;
  const [question, setQuestion] = useState<Question>({
    status: status ?? NetWorkMaterialStatus.approved.value,
    pageParams: { current: 1, size: 20 },
  });
  const [page, setPage] = useState(nothing);
  const [isLoading, setLoading] = useState(false);
  /** Why the list is missing. */
  const [failure, setFailure] = useState<unknown>();
  // Takes the old failure away at once, before the new request has an answer. `askQuietly` goes
  // round this, so there the failure stays in view until the reply comes.
  const ask = (next: (now: Question) => Question) => {
    setFailure(undefined);
    setQuestion(next);
  };

  useEffect(() => {
    if (!isLogin || !userId) return;
    // Belongs to this run of the effect alone: the cleanup clears it when the question or the user
    // changes, or when the component goes away.
    let isNewest = true;
    const take = (found: typeof nothing, error?: unknown) => {
      setPage(found);
      setFailure(error);
      setLoading(false);
    };
    setLoading(true);
    getNetWorkMaterials(question.pageParams, { userId, status: question.status }).then(
      (found) => isNewest && take(found),
      (error) => {
        if (!isNewest || error instanceof SessionEnded) return;
        console.error('获取上传记录失败:', error);
        if (!question.isQuiet) appToast.error('toast.loadUploadsFailed');
        take(nothing, error);
      },
    );
    return () => {
      isNewest = false;
    };
  }, [isLogin, userId, question]);

  // `total` has to follow the spread of `page` to override it: 7 records that come without a total
  // count as 7.
  return {
    ...question,
    ...page,
    total: page.total ?? page.records.length,
    isLoading,
    failure,
    // Does nothing while a request runs. The copy is a new object even when no value in it
    // differs, and that alone makes the effect run again.
    askQuietly: () => isLoading || setQuestion((now) => ({ ...now, isQuiet: true })),
    retry: () => ask((now) => ({ ...now, isQuiet: false })),
    // Leaves `isQuiet` out, so a failure is announced again. Page 3 under one status may not exist
    // under another, hence the return to page 1 with the same size.
    showStatus: (status: NetWorkMaterialStatus) =>
      ask(({ pageParams }) => ({ status, pageParams: { ...pageParams, current: 1 } })),
    showPage: (changes: Partial<PageParams>) =>
      ask(({ status, pageParams }) => ({ status, pageParams: { ...pageParams, ...changes } })),
  };
}
