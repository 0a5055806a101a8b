// A page that fills the window lies below the phone's own bars, and its sheets keep clear of them; around a frame are the main page's bars.
document.documentElement.classList.toggle('stands-alone', window.parent === window);
