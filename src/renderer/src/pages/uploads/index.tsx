import { Layers, ListChecks, LogIn } from 'lucide-react';
import { useNavigate } from 'react-router';
import { ListFailed, PaginationBar } from '@/components/lists';
import { AsidePage } from '@/components/shell';
import { Badge, Button, cn, EmptyState, Spinner, Tab, TabList, TabPanel, Tabs } from '@/components/ui';
import { NetWorkMaterialStatus, PIPELINE } from '@/data/materials';
import { useUserStore } from '@/store/user';
import { MyUploadMaterialCard } from './MyUploadMaterialCard';
import { texts } from './texts';
import { useUploads } from './useUploads';
import './uploads.css';

const statuses = Object.values(NetWorkMaterialStatus);
const approved = NetWorkMaterialStatus.approved.value;

const dots: Readonly<Record<number, string>> = {
  [NetWorkMaterialStatus.rejected.value]: 'is-rejected',
  [NetWorkMaterialStatus.Pending.value]: 'is-pending',
  [NetWorkMaterialStatus.approved.value]: 'is-approved',
  [NetWorkMaterialStatus.shelved.value]: 'is-shelved',
};
const StatusDot = ({ status }: { status: number }) => <i className={cn('status-dot', dots[status])} />;

function Review({ total, status }: { total: number | '—'; status: number }) {
  const t = texts.review;
  return (
    <section className="review">
      <ListChecks />
      <div>
        <h2>{t.title}</h2>
        <p>{t.about}</p>
        <Badge>{t.count(total)}</Badge>
        <Badge>
          <StatusDot status={status} />
          {t.view(statuses.find(({ value }) => value === status)?.label ?? '—')}
        </Badge>
      </div>
      <ol>
        {PIPELINE.map(({ label, desc }, at) => (
          <li key={label}>
            <i>{at + 1}</i>
            <b>{label}</b>
            {desc}
          </li>
        ))}
      </ol>
    </section>
  );
}

function Uploads({ onLibrary }: { onLibrary: () => void }) {
  const { records, total, isLoading, failure, status, pageParams, askQuietly, retry, showStatus, showPage } =
    useUploads();
  const t = texts.list;
  const loading = <EmptyState role="status" icon={<Spinner />} title={t.loading} />;
  const empty = (
    <EmptyState
      icon={<Layers />}
      title={t.empty}
      about={t.emptyAbout}
      actions={<Button look="primary" size="lg" onClick={onLibrary}>{texts.library}</Button>}
    />
  );
  const list = (
    <div className="cards">
      {records.map((record, index) => (
        <MyUploadMaterialCard key={`${record.id} ${index}`} item={record} index={index} />
      ))}
    </div>
  );
  return (
    <Tabs
      value={String(status)}
      onValueChange={(next) => showStatus(Number(next) as NetWorkMaterialStatus)}
      className="uploads"
    >
      <Review total={isLoading || failure ? '—' : total} status={status} />
      <TabList name={texts.title}>
        {statuses.map(({ value, label }) => (
          <Tab key={value} value={String(value)} icon={<StatusDot status={value} />}>{label}</Tab>
        ))}
      </TabList>
      <TabPanel value={String(status)}>
        <h2>
          {t.title}
          <span className="ui-help">{status === approved ? t.approved : t.others}</span>
        </h2>
        {failure
          ? <ListFailed error={failure} ask={askQuietly} onRetry={retry} />
          : isLoading
          ? loading
          : records.length
          ? list
          : empty}
        {total > 0 && (
          <PaginationBar
            total={total}
            current={pageParams.current}
            pageSize={pageParams.size}
            onCurrentChange={(current) => showPage({ current })}
            onPageSizeChange={(size) => showPage({ current: 1, size })}
          />
        )}
      </TabPanel>
    </Tabs>
  );
}

/** What became of the effects that the user submitted to the network library. */
export default function MyUploadsPage() {
  const navigate = useNavigate();
  const isLogin = useUserStore((user) => user.isLogin);
  const openLibrary = () => void navigate('/light-sync/library');
  const { title, about, act } = texts.gate;
  return (
    <AsidePage
      title={texts.title}
      className="uploads-page"
      lang="zh-CN"
      actions={isLogin && <Button onClick={openLibrary}>{texts.library}</Button>}
    >
      {isLogin
        ? <Uploads onLibrary={openLibrary} />
        : (
          <EmptyState
            icon={<LogIn />}
            title={title}
            about={about}
            actions={<Button look="primary" size="lg" onClick={() => void navigate('/login')}>{act}</Button>}
          />
        )}
    </AsidePage>
  );
}
