/**
 * Checks a picture's type first, then its size, and gives the message of the first rule it breaks.
 */
export const IMAGE_UPLOAD_ALLOWED_MIME_TYPES = ['image/jpeg', 'image/png'];
/** For file choosers. */
export const IMAGE_UPLOAD_ACCEPT = IMAGE_UPLOAD_ALLOWED_MIME_TYPES.join();
export const IMAGE_UPLOAD_MAX_BYTES = 2 * 1024 * 1024;

/** Stands before every upload of a picture. */
export function validateImageUploadFile(
  { type, size }: Pick<File, 'type' | 'size'>,
): { ok: true } | { ok: false; message: string } {
  if (!IMAGE_UPLOAD_ALLOWED_MIME_TYPES.includes(type)) return { ok: false, message: '只能上传 JPG/PNG 格式的图片!' };
  // Exactly 2097152 bytes are already refused; one byte less passes.
  if (size >= IMAGE_UPLOAD_MAX_BYTES) return { ok: false, message: '图片大小不能超过 2MB!' };
  return { ok: true };
}
