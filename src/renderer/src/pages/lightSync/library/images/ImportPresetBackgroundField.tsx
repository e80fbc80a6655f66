/*
 * Lets the user choose or clear a background picture, with the state held by useBackground outside
 * it. The objectUrl of a fresh file wins over remoteUrl. That address comes an effect later than
 * the file, so hasLocalFile already brings the preparing text and the clear button before it.
 */
import { Upload, X } from 'lucide-react';
import { IconButton } from '@/components/ui';
import { texts } from '../texts';
import { ImagePicker } from './ImagePicker';
import type { Background } from './useBackground';
import './backgroundField.css';

const t = texts.background;

export function ImportPresetBackgroundField(
  { isLogin, objectUrl, remoteUrl, hasLocalFile, beforeUpload, onClear }: Background,
) {
  return (
    <div className="background-field">
      <span>{t.label}</span>
      <div>
        <ImagePicker
          image={objectUrl || remoteUrl}
          alt={t.alt}
          name={t.label}
          disabled={!isLogin}
          onPick={beforeUpload}
        >
          <Upload size={20} />
          {hasLocalFile ? t.preparing : t.choose}
        </ImagePicker>
        {(hasLocalFile || remoteUrl) && (
          <IconButton name={t.clear} tip={false} onClick={onClear}>
            <X />
          </IconButton>
        )}
      </div>
    </div>
  );
}
