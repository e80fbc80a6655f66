/** The page speaks Chinese in every language of the program; only its short messages and the pager are translated. */
export const texts = {
  title: '我的上传记录',
  library: '前往灯效库',
  gate: { title: '需要登录', about: '登录后可查看已提交至网络素材库的记录', act: '去登录' },
  review: {
    title: '网络素材审核',
    about: '网络素材：提交 → 审核 → 上架。此处仅展示您本人提交的记录，状态与灯效库后台同步。',
    count: (total: number | '—') => `${total}条记录`,
    view: (label: string) => `当前视图 · ${label}`,
  },
  list: {
    title: '素材列表',
    approved: '审核已通过，待管理员上架后将出现在网络素材库。',
    others: '在灯效库提交至网络后，记录会出现在此；使用上方状态筛选不同进度。',
    loading: '载入档案中…',
    empty: '该状态下暂无素材',
    emptyAbout: '尝试切换筛选，或从灯效库提交作品',
  },
  card: { unnamed: '未命名', creator: '作者', created: '创建', tier: '档位', stars: '星级', rejected: '驳回' },
} as const;
