// The program page_trial, which the game starts beside itself.
#include "page/page_trial.h"

int main() {
    PageTrial::run();
}
