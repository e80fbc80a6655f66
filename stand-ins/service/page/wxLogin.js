/** Puts the page with the sign-in code into the container that `id` names. */
{
  const service = new URL('.', document.currentScript.src).href;
  window.WxLogin = class {
    constructor({ id, state }) {
      const frame = document.createElement('iframe');
      frame.src = `${service}code?state=${encodeURIComponent(state)}`;
      frame.width = 320;
      frame.height = 352;
      frame.style.border = 0;
      document.getElementById(id).replaceChildren(frame);
    }
  };
}
