import { LogOut, ShieldCheck } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { getUserMaterialsCount, SessionEnded } from '@/apis/service';
import { AsidePage } from '@/components/shell';
import { Badge, Button, ConfirmDialog, Panel, PanelSection, Tab, TabList, TabPanel, Tabs } from '@/components/ui';
import { formatDate } from '@/lib/formatDate';
import { appToast } from '@/locales/appToast';
import { forgetDrawing, hasUnsavedDrawing } from '@/store/materials';
import { useUserStore } from '@/store/user';
import { Avatar } from './Avatar';
import './profile.css';

const WECHAT = 1;

/** Fetches the account anew and counts its materials. Until the service has told the number, nobody knows it. */
function useAccount(): number | undefined {
  const isLogin = useUserStore((user) => user.isLogin);
  const id = useUserStore((user) => user.userInfo.id);
  const [counts, setCounts] = useState<Readonly<Record<string, number>>>({});
  useEffect(() => {
    if (!isLogin) return;
    useUserStore.getState().getUserInfo().catch((error) => {
      if (!(error instanceof SessionEnded)) appToast.error('toast.getUserInfoFailed');
    });
    if (!id) return;
    let isShown = true;
    getUserMaterialsCount(id).then((found) => isShown && setCounts({ [id]: found }), () => undefined);
    return () => {
      isShown = false;
    };
  }, [isLogin, id]);
  return isLogin ? counts[id] : 0;
}

export default function ProfilePage() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { name, loginType, createTime } = useUserStore((user) => user.userInfo);
  const count = useAccount();
  const [tab, setTab] = useState('info');
  const [isAsking, setAsking] = useState(false);

  const signOut = () => {
    useUserStore.getState().logout();
    forgetDrawing();
    appToast.success('toast.loggedOut');
    void navigate('/login');
  };
  return (
    <AsidePage title={t('profile.title')} className="profile-page">
      <div className="column">
        <section className="who">
          <Avatar />
          <div>
            <h2 className="selectable">{name}</h2>
            <p>{t(loginType === WECHAT ? 'profile.wechatSynced' : 'profile.standardAccount')}</p>
            <div>
              <Badge>
                <ShieldCheck />
                {t('profile.verified')}
              </Badge>
              {count !== undefined && <Badge>{count} {t('profile.materialsUnit')}</Badge>}
            </div>
          </div>
          <Button onClick={() => void navigate('/uploads')}>{t('common.myUploads')}</Button>
          <Button onClick={() => (hasUnsavedDrawing() ? setAsking(true) : signOut())}>
            <LogOut />
            {t('profile.logout')}
          </Button>
          <ConfirmDialog
            danger
            open={isAsking}
            onOpenChange={setAsking}
            title={t('profile.logoutConfirmTitle')}
            about={t('titleBar.drawingUnsaved')}
            cancel={t('common.cancel')}
            act={t('profile.logout')}
            onAct={signOut}
          />
        </section>
        <Tabs value={tab} onValueChange={setTab}>
          <TabList name={t('profile.title')}>
            <Tab value="info">{t('profile.tabInfo')}</Tab>
            <Tab value="security">{t('profile.tabSecurity')}</Tab>
          </TabList>
          <TabPanel value="info">
            <Panel>
              <PanelSection title={t('profile.infoTitle')} about={t('profile.infoDescription')}>
                <Row name={t('profile.username')}>{name}</Row>
                <Row name={t('profile.registeredAt')}>
                  <span lang="zh-CN">{formatDate(createTime)}</span>
                </Row>
              </PanelSection>
            </Panel>
          </TabPanel>
          <TabPanel value="security">
            <Panel>
              <PanelSection title={t('profile.securityTitle')} about={t('profile.securityDescription')}>
                <Row name={t('profile.wechatLogin')} about={t('profile.wechatBoundDesc')}>
                  <Badge tone="success">{t('profile.bound')}</Badge>
                </Row>
              </PanelSection>
            </Panel>
          </TabPanel>
        </Tabs>
      </div>
    </AsidePage>
  );
}

const Row = ({ name, about, children }: { name: string; about?: string; children: ReactNode }) => (
  <div className="fact">
    <div>
      <p>{name}</p>
      {about && <p className="ui-help">{about}</p>}
    </div>
    <span>{children}</span>
  </div>
);
