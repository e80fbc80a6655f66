interface Credentials {
  appId: string;
  appKey: string;
}

interface Translator {
  translate(text: string, from: string, to: string, separator?: string): Promise<string | null | undefined>;
}

let isTold = false;

/**
 * For a build that translates by itself: where the online service answers nothing, the source text stays. The translator
 * that asks the service comes with the facility that translates. No build uses it yet.
 */
export const resilient = (YoudaoTranslator: new(credentials: Credentials) => Translator) =>
  class ResilientYoudaoTranslator extends YoudaoTranslator {
    override async translate(
      text: string,
      from: string,
      to: string,
      ...separator: [separator?: string]
    ): Promise<string> {
      const translated = await super.translate(text, from, to, ...separator);
      if (translated?.trim()) return translated;
      if (!isTold) {
        console.warn(
          '[auto-i18n] Translation API unavailable or quota exhausted. Skipping auto-translation and using source text.',
        );
      }
      isTold = true;
      return text;
    }
  };
