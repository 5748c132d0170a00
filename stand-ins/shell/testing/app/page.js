// Puts the keys of `window.small` on the body as `data-bridge`, separated by spaces.
document.body.dataset.bridge = Object.keys(window.small ?? {}).join(' ');
