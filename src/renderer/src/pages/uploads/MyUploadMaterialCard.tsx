import { CircleAlert, Sparkles, Star } from 'lucide-react';
import { type CSSProperties, memo, type ReactNode } from 'react';
import type { NetworkMaterialRecord } from '@/apis/service';
import { StarRow } from '@/components/lists';
import { EffectPicture, MaterialTile, ScoreTierBadge } from '@/components/materials';
import { Badge } from '@/components/ui';
import {
  getMaterialScoreTierTag,
  isStoredPresetRecord,
  officialScoreToStarDisplayCount,
  rejectReasonLabel,
} from '@/data/materials';
import { formatDate } from '@/lib/formatDate';
import { recordDisplayColor, recordTypeLabel } from './recordLook';
import { texts } from './texts';
import './myUploadMaterialCard.css';

const t = texts.card;
/** Cards behind this one come together with it. */
const LAST_DELAYED = 16;

const MetaRow = ({ icon, label, children }: { icon?: ReactNode; label: string; children: ReactNode }) => (
  <div>
    <dt>{icon}{label}</dt>
    <dd>{children || '—'}</dd>
  </div>
);

interface MyUploadMaterialCardProps {
  item: NetworkMaterialRecord & { thumbnail?: string };
  /** Its place on the page. */
  index?: number;
}

/** One submission: what it is, and what became of it. */
export const MyUploadMaterialCard = memo(({ item, index = 0 }: MyUploadMaterialCardProps) => {
  const isPreset = isStoredPresetRecord(item);
  const { officialScore: score = 0, rejectReason = 0 } = item;
  return (
    <MaterialTile
      color={recordDisplayColor(item)}
      className="upload-card"
      style={{ '--place': Math.min(index, LAST_DELAYED) } as CSSProperties}
    >
      <EffectPicture
        color={recordDisplayColor(item)}
        image={(!isPreset && item.thumbnail) || item.backGround}
        icon={isPreset ? item.icon : undefined}
        category={isPreset ? undefined : item.category}
      />
      <div>
        <h2 title={item.name}>{item.name || t.unnamed}</h2>
        {isPreset && item.description && <p className="about" title={item.description}>{item.description}</p>}
        <div className="tags">
          <Badge tone={`family-${recordDisplayColor(item)}`}>{recordTypeLabel(item)}</Badge>
        </div>
        <dl>
          <MetaRow label={t.creator}>{item.creator}</MetaRow>
          <MetaRow label={t.created}>{formatDate(item.createTime)}</MetaRow>
          {getMaterialScoreTierTag(score) && (
            <MetaRow icon={<Sparkles size={14} className="text-mode-tgl" />} label={t.tier}>
              <ScoreTierBadge score={score} />
            </MetaRow>
          )}
          {score > 0 && (
            <MetaRow icon={<Star size={14} className="text-warning" />} label={t.stars}>
              <StarRow count={officialScoreToStarDisplayCount(score)} maxStars={5} />
            </MetaRow>
          )}
        </dl>
        {rejectReason > 0 && (
          <div className="rejected">
            <CircleAlert size={14} />
            <b>{t.rejected}</b>
            <span>{rejectReasonLabel(rejectReason)}</span>
          </div>
        )}
      </div>
    </MaterialTile>
  );
});
