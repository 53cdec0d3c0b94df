/** Whether the window runs on macOS, where Apple's services are at hand. */
export const isAppleDesktop = () => !/^(Win|Linux)/.test(navigator.platform);
